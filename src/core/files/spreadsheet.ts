import { inBatches } from './inBatches'
import { saveFile } from './saveFile'
import { workerAnswer } from './workerAnswer'

/** A date shows the clock of the device. A phone's preview shows a formula's `result`: only a spreadsheet program computes. */
export type CellValue = string | number | Date | { formula: string; result: number } | null | undefined

/** Colours are ARGB: "FF1C1C1E". Whatever has a style stands in the middle of its row's height. */
export type CellStyle = {
  font?: string
  size?: number
  bold?: boolean
  italic?: boolean
  color?: string
  fill?: string
  /** The colour of a thin line on all four sides. */
  border?: string
  align?: 'left' | 'center' | 'right'
  indent?: number
  /** A long text takes several lines. Without it its letters get smaller. */
  wrap?: boolean
  /** The spreadsheet's own code: "#,##0". */
  format?: string
}

export type SheetRow = {
  /** From column A on; an empty row has none. */
  values: CellValue[]
  /** One for every value, or one for each. Rows that look the same share them: that keeps long sheets fast. */
  styles?: CellStyle | (CellStyle | undefined)[]
  /** The first and the last column, from 1, of cells that become one. */
  merged?: [first: number, last: number][]
  height?: number
}

export type Sheet = {
  /** What a spreadsheet program would refuse in it is mended. */
  name: string
  /** A long list had better be made row by row, by a generator. */
  rows: Iterable<SheetRow>
  /** Of the columns, in characters. */
  widths?: number[]
  /** So many rows stay in view. */
  frozenRows?: number
  /** The row above the list that can be filtered, and its columns. */
  filter?: { row: number; columns: number }
  hideGrid?: boolean
  /** Printed on A4, as wide as the paper. */
  print?: {
    landscape: boolean
    /** In inches. */
    sideMargins: number
    endMargins: number
    /** The rows down to this one stand above every page. */
    repeatedRows?: number
    /** The first of them, when it is not the first of the sheet. */
    repeatedFrom?: number
    /** Below every page, before its number. */
    footer?: string
  }
}

export type Authors = { creator?: string; modifiedBy?: string }

/** What the worker is told: a sheet begins, more rows of it, write the file. */
export type SpreadsheetOrder = { sheet: Omit<Sheet, 'rows'> } | { rows: SheetRow[] } | { authors: Authors }
export type SpreadsheetAnswer = { ok: true; file: ArrayBuffer } | { ok: false; error: string }

export const SPREADSHEET_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** The XLSX file. It is made in a worker, since a long one would hold up the page for seconds. */
async function writeSpreadsheet(sheets: Sheet[], authors: Authors = {}): Promise<Blob> {
  const worker = new Worker(new URL('./xlsx.worker.ts', import.meta.url), { type: 'module' })
  const order = (message: SpreadsheetOrder) => worker.postMessage(message)
  try {
    const answered = workerAnswer<SpreadsheetAnswer>(worker)
    for (const { rows, ...sheet } of sheets) {
      order({ sheet })
      for await (const batch of inBatches(rows)) order({ rows: batch })
    }
    order({ authors })
    const answer = await answered
    if (!answer.ok) throw new Error(answer.error)
    return new Blob([answer.file], { type: SPREADSHEET_TYPE })
  } finally {
    worker.terminate()
  }
}

/** Writes the file and lets it leave the application. False when the user cancelled or it could not be saved. */
export async function saveSpreadsheet(filename: string, sheets: Sheet[], authors?: Authors): Promise<boolean> {
  return saveFile({ filename, data: await writeSpreadsheet(sheets, authors), mimeType: SPREADSHEET_TYPE })
}
