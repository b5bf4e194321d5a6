// The only module with the spreadsheet library, which is large: only the worker may import it.
import * as library from 'exceljs'
import type { Authors, CellStyle, CellValue, Sheet, SheetRow } from './spreadsheet'

// Bundled for the browser, the library stands below `default`.
const { Workbook } = (library as unknown as { default?: typeof library }).default ?? library

const A4 = 9 as library.PaperSize
const HEADER_MARGIN = 0.2
const MAX_NAME_LENGTH = 31

export async function toXlsx(sheets: Sheet[], { creator = '', modifiedBy = creator }: Authors = {}): Promise<ArrayBuffer> {
  const workbook = new Workbook()
  workbook.creator = creator
  workbook.lastModifiedBy = modifiedBy
  const takenNames = new Set(['history']) // spreadsheet programs keep that one for themselves
  const styleOf = styleReader()
  for (const sheet of sheets) addSheet(workbook, { ...sheet, name: freeName(sheet.name, takenNames) }, styleOf)
  quoteSheetNames(workbook)
  return new Uint8Array(await workbook.xlsx.writeBuffer()).slice().buffer
}

function addSheet(workbook: library.Workbook, sheet: Sheet, styleOf: ReturnType<typeof styleReader>): void {
  const { rows, widths = [], frozenRows, filter, hideGrid, print } = sheet
  const worksheet = workbook.addWorksheet(sheet.name, {
    views: [{ showGridLines: !hideGrid, ...(frozenRows ? { state: 'frozen', ySplit: frozenRows } : {}) }],
    pageSetup: print && {
      paperSize: A4,
      orientation: print.landscape ? 'landscape' : 'portrait',
      fitToPage: true,
      fitToWidth: 1,
      fitToHeight: 0,
      margins: {
        left: print.sideMargins,
        right: print.sideMargins,
        top: print.endMargins,
        bottom: print.endMargins,
        header: HEADER_MARGIN,
        footer: HEADER_MARGIN,
      },
      printTitlesRow: print.repeatedRows ? `${print.repeatedFrom ?? 1}:${print.repeatedRows}` : undefined,
    },
    headerFooter: print?.footer ? { oddFooter: `&C${print.footer.replaceAll('&', '&&')} &P / &N` } : undefined,
  })
  widths.forEach((width, index) => {
    worksheet.getColumn(index + 1).width = width
  })
  let number = 0
  for (const row of rows) addRow(worksheet, ++number, { ...row, height: heightOf(row, widths) }, styleOf)
  if (filter) worksheet.autoFilter = { from: { row: filter.row, column: 1 }, to: { row: filter.row, column: filter.columns } }
}

function addRow(worksheet: library.Worksheet, number: number, row: SheetRow, styleOf: ReturnType<typeof styleReader>): void {
  const { values, styles, merged = [], height } = row
  const target = worksheet.getRow(number)
  if (height) target.height = height
  values.forEach((value, index) => {
    const style = Array.isArray(styles) ? styles[index] : styles
    if (value === undefined && !style) return
    const cell = target.getCell(index + 1)
    cell.value = toCellValue(value)
    if (style) cell.style = styleOf(style)
  })
  for (const [first, last] of merged) if (last > first) worksheet.mergeCells(number, first, number, last)
}

const LINE_HEIGHT = 13
const GREATEST_HEIGHT = 409

/** Room for all lines of a wrapped text. Not every spreadsheet program makes it, and none does in merged cells. */
function heightOf({ values, styles, merged = [], height }: SheetRow, widths: number[]): number | undefined {
  const lines = values.map((value, index) => {
    const style = Array.isArray(styles) ? styles[index] : styles
    if (!style?.wrap || typeof value !== 'string') return 1
    const last = merged.find(([first]) => first === index + 1)?.[1] ?? index + 1
    const width = widths.slice(index, last).reduce((sum, column) => sum + column, 0)
    return value && width ? countLines(value, width) : 1
  })
  const needed = Math.max(1, ...lines) * LINE_HEIGHT
  return needed > (height ?? LINE_HEIGHT) ? Math.min(needed + 5, GREATEST_HEIGHT) : height
}

/** Lines end between words; only a word longer than a line is cut. A column is measured in digits, and some letters are wider than those. */
function countLines(text: string, width: number): number {
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0
  const breadth = text.length + 0.3 * count(/\p{Lu}/gu) + 0.08 * count(/\p{Script=Cyrillic}/gu)
  const most = Math.max(1, Math.floor((width * text.length) / breadth))
  return count(new RegExp(`.{1,${most}}(\\s|$)|.{${most}}|\\n`, 'g'))
}

/** The library stores a date by its UTC parts. */
function toCellValue(value: CellValue): library.CellValue {
  if (value instanceof Date) return new Date(value.getTime() - value.getTimezoneOffset() * 60_000)
  return value as library.CellValue
}

/** Cells of one style share one record, which the library then writes once. */
function styleReader(): (style: CellStyle) => Partial<library.Style> {
  const known = new Map<CellStyle, Partial<library.Style>>()
  return (style) => {
    const seen = known.get(style)
    if (seen) return seen
    const converted = convertStyle(style)
    known.set(style, converted)
    return converted
  }
}

function convertStyle(style: CellStyle): Partial<library.Style> {
  const { font = 'Arial', size = 10, bold, italic, color, fill, border, align, indent, wrap, format } = style
  const line = border ? ({ style: 'thin', color: { argb: border } } as const) : undefined
  return {
    font: { name: font, size, bold, italic, color: color ? { argb: color } : undefined },
    // What is too wide for its cell gets smaller letters: a name would be cut there, and an amount would read "###".
    alignment: { horizontal: align, vertical: 'middle', indent, wrapText: wrap, shrinkToFit: !wrap },
    ...(fill && { fill: { type: 'pattern', pattern: 'solid', fgColor: { argb: fill } } }),
    ...(line && { border: { top: line, left: line, bottom: line, right: line } }),
    ...(format && { numFmt: format }),
  }
}

/** No two sheets may have the same name, in whatever case, and some signs are not allowed. */
function freeName(wanted: string, taken: Set<string>): string {
  const allowed = wanted.replace(/[:\\/?*[\]]/g, '-')
  for (let copy = 1; ; copy++) {
    const ending = copy === 1 ? '' : ` (${copy})`
    const cut = allowed.slice(0, MAX_NAME_LENGTH - ending.length).replace(/[\ud800-\udbff]$/, '') // half an emoji
    const name = (cut.replace(/^'+|'+$/g, '') || 'Varaq') + ending
    if (taken.has(name.toLowerCase())) continue
    taken.add(name.toLowerCase())
    return name
  }
}

type Writer = { addWorkbook(zip: unknown, model: { definedNames: { ranges: string[] }[] }): Promise<void> }

/** The library writes the rows that every page repeats as 'To'lovlar'!$1:$5, and spreadsheet programs call that file damaged. */
function quoteSheetNames(workbook: library.Workbook): void {
  const writer = workbook.xlsx as unknown as Writer
  const addWorkbook = writer.addWorkbook.bind(writer)
  const quote = (range: string) => range.replace(/^'(.*)'!/, (_, name: string) => `'${name.replaceAll("'", "''")}'!`)
  writer.addWorkbook = (zip, model) => {
    for (const name of model.definedNames) name.ranges = name.ranges.map(quote)
    return addWorkbook(zip, model)
  }
}
