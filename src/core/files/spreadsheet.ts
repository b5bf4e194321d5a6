import { saveFile } from './saveFile'

/** A date shows the clock of the device. Sums are computed by the program that opens the file. */
export type CellValue = string | number | Date | { formula: string } | null | undefined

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
  wrap?: boolean
  /** The spreadsheet's own code: "#,##0". */
  format?: string
}

export type SheetRow = {
  /** From column A on; an empty row has none. */
  values: CellValue[]
  /** One for every value, or one for each. Rows that look the same share the same list: that keeps long sheets fast. */
  styles?: CellStyle | (CellStyle | undefined)[]
  /** The first and the last column, from 1, of cells that become one. */
  merged?: [first: number, last: number][]
  height?: number
}

export type Sheet = {
  /** What a spreadsheet program would refuse in it is mended. */
  name: string
  rows: SheetRow[]
  /** Of the columns, in characters. */
  widths?: number[]
  /** So many rows stay in view. */
  frozenRows?: number
  /** The row above the list that can be filtered. */
  filterRow?: number
  hideGrid?: boolean
  /** Printed on A4, as wide as the paper. */
  print?: {
    landscape: boolean
    /** In inches. */
    sideMargins: number
    endMargins: number
    /** So many rows stand above every page. */
    repeatedRows?: number
    /** Below every page, before its number. */
    footer?: string
  }
}

export type Spreadsheet = { sheets: Sheet[]; creator?: string; modifiedBy?: string }

export type SpreadsheetAnswer = { ok: true; file: ArrayBuffer } | { ok: false; error: string }

const MIME_TYPE = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet'

/** The XLSX file. It is made in a worker, since a long one would hold up the page for seconds. */
export async function writeSpreadsheet(sheets: Sheet[], people: Omit<Spreadsheet, 'sheets'> = {}): Promise<Blob> {
  const worker = new Worker(new URL('./xlsx.worker.ts', import.meta.url), { type: 'module' })
  try {
    const answer = await new Promise<SpreadsheetAnswer>((resolve, reject) => {
      worker.onmessage = (event: MessageEvent<SpreadsheetAnswer>) => resolve(event.data)
      worker.onerror = (event) => reject(new Error(event.message))
      worker.postMessage({ sheets, ...people } satisfies Spreadsheet)
    })
    if (!answer.ok) throw new Error(answer.error)
    return new Blob([answer.file], { type: MIME_TYPE })
  } finally {
    worker.terminate()
  }
}

/** Writes the file and lets it leave the application. False when the user cancelled or it could not be saved. */
export async function saveSpreadsheet(filename: string, sheets: Sheet[], people?: Omit<Spreadsheet, 'sheets'>): Promise<boolean> {
  return saveFile({ filename, data: await writeSpreadsheet(sheets, people), mimeType: MIME_TYPE })
}
