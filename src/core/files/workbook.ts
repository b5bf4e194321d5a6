import { formatDateTime, formatYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { getDirectorName, getPharmacyName } from '#/core/session/pharmacy'
import { type CellStyle, type CellValue, type Sheet, type SheetRow, saveSpreadsheet } from './spreadsheet'
import {
  EXCEL_NUMBER_FORMATS,
  REPORT_PALETTE,
  type ReportColumnType,
  type ReportTone,
  STYLES,
  statusCellColors,
  TONE_COLORS,
} from './workbookStyles'

export type ReportColumn = {
  header: string
  /** In characters; without it as wide as the values need. */
  width?: number
  type?: ReportColumnType
  align?: 'left' | 'center' | 'right'
  /** Whether the last row holds the sum; without it, amounts and counts do. */
  total?: boolean
}

export type ReportKpi = { label: string; value: number | string; type?: ReportColumnType; tone?: ReportTone }
export type ReportKeyValue = { label: string; value: number | string; type?: ReportColumnType; group?: string }

export type ReportSheet = {
  name: string
  /** Without it the report's title. */
  title?: string
  subtitle?: string
  /** Whose rows it holds. Without it that of the report, or the only one of the column "Filial". */
  branchName?: string
  /** A first column with the row's number, unless it is false. */
  numbered?: boolean
  columns: readonly ReportColumn[]
  rows: readonly (readonly CellValue[])[]
  kpis?: readonly ReportKpi[]
  keyValues?: readonly ReportKeyValue[]
  /** A last row with the sums, unless it is false. */
  totals?: boolean
  notes?: readonly string[]
}

export type ReportMeta = {
  title: string
  period?: string
  branchName?: string
  subtitle?: string
  exportedBy?: string
  /** Of a report with one sheet: its name, and that of the file. */
  sheetName?: string
}

const { text, border, zebra } = REPORT_PALETTE

const POSITION: ReportColumn = { header: '№', width: 6, type: 'int', align: 'center' }
const BLANK: SheetRow = { values: [] }

const SUMMED = new Set<ReportColumnType | undefined>(['money', 'moneyDec', 'int'])
const isNumeric = ({ type }: ReportColumn) => SUMMED.has(type) || type === 'percent'
const isSummed = ({ total, type, header }: ReportColumn) => total ?? (SUMMED.has(type) && header !== POSITION.header)

/** Notes and names take several lines. A day, a phone and what else stands in a narrow column rather gets smaller letters. */
const isWrapped = ({ type, width = 30 }: ReportColumn) => type === 'note' || (!type && width > 16)

function alignmentOf(column: ReportColumn): CellStyle['align'] {
  if (column.align) return column.align
  if (isNumeric(column)) return 'right'
  return column.type && column.type !== 'note' ? 'center' : 'left'
}

/** "A", "Z", "AA" */
export function columnLetter(column: number): string {
  return column > 0 ? columnLetter(Math.floor((column - 1) / 26)) + String.fromCharCode(65 + ((column - 1) % 26)) : ''
}

/** One cell from the column `first` to the column `last`. */
function across(first: number, last: number, value: CellValue, style: CellStyle, height?: number): SheetRow {
  const before = Array<undefined>(first - 1).fill(undefined)
  return { values: [...before, value], styles: [...before, style], merged: [[first, last]], height }
}

/** A summary has no columns of its own: it gets two for its labels and values, or one for each key figure. */
function columnsOf({ columns, numbered, kpis = [] }: ReportSheet): readonly ReportColumn[] {
  if (columns.length) return numbered === false ? columns : [POSITION, ...columns]
  return Array.from({ length: Math.max(2, kpis.length) }, (_, index) => ({ header: '', width: index ? 22 : 34 }))
}

export const EVERY_BRANCH = 'Barcha filiallar'

/** The name of the branch that all rows are of, if there is one. */
export function commonBranch(names: readonly unknown[]): string | undefined {
  const [name] = names
  return typeof name === 'string' && name !== '—' && names.every((other) => other === name) ? name : undefined
}

function branchOf({ branchName }: ReportMeta, { branchName: ofSheet, columns, rows }: ReportSheet): string {
  const column = columns.findIndex(({ header }) => header === 'Filial')
  return ofSheet || branchName || commonBranch(rows.map((row) => row[column])) || EVERY_BRANCH
}

function informationRow(meta: ReportMeta, sheet: ReportSheet, columns: readonly ReportColumn[]): SheetRow {
  const parts = [
    meta.period && `Davr: ${meta.period}`,
    `Filial: ${branchOf(meta, sheet)}`,
    sheet.subtitle || meta.subtitle,
    `Eksport: ${formatDateTime(new Date())}`,
  ].filter(Boolean)
  const line = parts.join('   |   ')
  const width = columns.reduce((sum, column) => sum + (column.width || 14), 0)
  const fits = line.length + 4 <= Math.max(20, width)
  return across(1, columns.length, fits ? line : parts.join('\n'), STYLES.information, fits ? 20 : 15 * parts.length)
}

const formatOf = (value: number | string, type: ReportColumnType = 'money') =>
  typeof value === 'number' ? EXCEL_NUMBER_FORMATS[type] : undefined

/** The figures share the width of the sheet. The wider shares come first: alone, the column of the numbers is too narrow for a figure. */
function kpiRows(kpis: readonly ReportKpi[], width: number): SheetRow[] {
  if (!kpis.length) return []
  const shown = kpis.slice(0, width)
  const ends = shown.map((_, index) => Math.ceil(((index + 1) * width) / shown.length))
  const merged = ends.map((end, index): [number, number] => [(ends[index - 1] ?? 0) + 1, end])
  const spread = <T>(cells: T[]) =>
    merged.flatMap(([first, last], index) => [cells[index], ...Array<undefined>(last - first).fill(undefined)])
  const valueStyle = ({ value, type, tone }: ReportKpi): CellStyle => ({
    ...STYLES.kpiValue,
    color: tone ? TONE_COLORS[tone] : text,
    format: formatOf(value, type),
  })
  return [
    { values: spread(shown.map((kpi) => kpi.label)), styles: spread(shown.map(() => STYLES.kpiLabel)), merged, height: 16 },
    { values: spread(shown.map((kpi) => kpi.value)), styles: spread(shown.map(valueStyle)), merged, height: 24 },
    BLANK,
  ]
}

function keyValueRows(entries: readonly ReportKeyValue[], width: number): SheetRow[] {
  const rows: SheetRow[] = []
  const labelEnd = Math.max(1, width - 1)
  const between = Array<undefined>(labelEnd - 1).fill(undefined)
  let current: string | undefined
  for (const { label, value, type, group } of entries) {
    if (group && group !== current) {
      current = group
      rows.push(across(1, width, group.toUpperCase(), STYLES.group, 20))
    }
    const valueStyle = { ...STYLES.labelValue, format: formatOf(value, type) }
    rows.push({ values: [label, ...between, value], styles: [STYLES.label, ...between, valueStyle], merged: [[1, labelEnd]] })
  }
  return rows
}

function* withPositions(rows: ReportSheet['rows']): Generator<CellValue[]> {
  for (const [index, row] of rows.entries()) yield [index + 1, ...row]
}

function* dataRows(columns: readonly ReportColumn[], rows: Iterable<readonly CellValue[]>): Generator<SheetRow> {
  const plain = columns.map((column): CellStyle => {
    const format = column.type && EXCEL_NUMBER_FORMATS[column.type]
    return { color: text, align: alignmentOf(column), wrap: isWrapped(column), border, format }
  })
  const striped: CellStyle[] = plain.map((style) => ({ ...style, fill: zebra }))
  const hasStates = columns.some((column) => column.type === 'status')
  const states = new Map<string, CellStyle>()

  function stateStyle(state: CellValue, column: number): CellStyle | undefined {
    if (columns[column]?.type !== 'status' || typeof state !== 'string') return undefined
    const key = `${column} ${state}`
    const style = states.get(key) ?? { ...plain[column], ...statusCellColors(state), bold: true }
    states.set(key, style)
    return style
  }

  let styles = striped
  for (const row of rows) {
    styles = styles === plain ? striped : plain
    const values = columns.map((column, index) => {
      const value = row[index] ?? ''
      return value === '' ? (isNumeric(column) ? 0 : '—') : value
    })
    yield { values, styles: hasStates ? styles.map((style, index) => stateStyle(row[index], index) ?? style) : styles, height: 18 }
  }
}

function totalsRow(columns: readonly ReportColumn[], rows: ReportSheet['rows'], firstRow: number): SheetRow {
  const lastRow = firstRow + rows.length - 1
  const positions = columns[0] === POSITION ? 1 : 0
  const sumOf = (index: number) => sumMoney(rows.map((row) => row[index - positions]).filter((value) => typeof value === 'number'))
  return {
    values: columns.map((column, index) => {
      const letter = columnLetter(index + 1)
      if (index === 0) return 'JAMI'
      return isSummed(column) ? { formula: `SUM(${letter}${firstRow}:${letter}${lastRow})`, result: sumOf(index) } : ''
    }),
    styles: columns.map((column) => ({
      ...STYLES.total,
      align: isNumeric(column) ? 'right' : 'left',
      format: column.type && EXCEL_NUMBER_FORMATS[column.type],
    })),
    height: 22,
  }
}

/** Where the director signs, and the band that closes the sheet. */
function footerRows({ exportedBy }: ReportMeta, width: number): SheetRow[] {
  const line = (value: string, style: CellStyle) => across(Math.max(1, width - 2), width, value, style)
  return [
    line('Direktor', STYLES.signatureTitle),
    line(getDirectorName(), STYLES.signatureName),
    line('__________________  (imzo, muhr)', STYLES.signature),
    BLANK,
    ...(exportedBy ? [line(`Eksport qildi: ${exportedBy}`, STYLES.signature)] : []),
    line(`Sana: ${formatDateTime(new Date())}`, STYLES.signature),
    across(1, width, `${getPharmacyName().toUpperCase()}  •  Volmira`, STYLES.closing, 18),
  ]
}

const lengthOf = (value: CellValue) => (value instanceof Date ? 10 : String(value ?? '').length)

function widthOf(column: ReportColumn, index: number, rows: ReportSheet['rows']): number {
  if (column.width) return column.width
  const longest = rows.reduce((length, row) => Math.max(length, lengthOf(row[index])), column.header.length)
  return Math.min(Math.max(longest + 4, 10), column.type === 'note' ? 42 : 30)
}

function layOut(meta: ReportMeta, sheet: ReportSheet): Sheet {
  const { rows: data, keyValues = [], notes = [] } = sheet
  const isNumbered = sheet.numbered !== false
  const columns = columnsOf(sheet)
  const width = columns.length
  const hasTable = sheet.columns.length > 0 && (data.length > 0 || keyValues.length === 0)

  const head = [
    across(1, width, getPharmacyName(), STYLES.pharmacy, 30),
    across(1, width, (sheet.title || meta.title).toUpperCase(), STYLES.title, 22),
    informationRow(meta, sheet, columns),
    BLANK,
    ...kpiRows(sheet.kpis ?? [], width),
    ...keyValueRows(keyValues, width),
  ]
  if (hasTable) {
    if (keyValues.length) head.push(BLANK)
    head.push({ values: columns.map((column) => column.header), styles: STYLES.header, height: 26 })
  } else if (head.at(-1) === BLANK) head.pop()

  const headerRow = hasTable ? head.length : undefined
  const foot = [
    ...(hasTable && data.length && sheet.totals !== false ? [totalsRow(columns, data, head.length + 1)] : []),
    ...(notes.length ? [BLANK] : []),
    ...notes.map((note) => across(1, width, note, STYLES.note)),
    BLANK,
    BLANK,
    ...footerRows(meta, width),
  ]

  function* rows() {
    yield* head
    if (hasTable) yield* dataRows(columns, isNumbered ? withPositions(data) : data)
    yield* foot
  }
  return {
    name: sheet.name,
    rows: { [Symbol.iterator]: rows },
    widths: columns.map((column, index) => widthOf(column, isNumbered ? index - 1 : index, hasTable ? data : [])),
    frozenRows: headerRow,
    filter: headerRow && data.length ? { row: headerRow, columns: width } : undefined,
    hideGrid: true,
    print: { landscape: width > 6, sideMargins: 0.3, endMargins: 0.4, repeatedRows: headerRow },
  }
}

const toNamePart = (words: string) => words.replace(/[^\p{L}\p{N}]+/gu, '-').replace(/^-|-$/g, '')

/** A spreadsheet in the house style: every export of the application looks like this. */
export class ExcelReport {
  readonly meta: ReportMeta
  readonly sheets: Sheet[] = []

  constructor(meta: ReportMeta) {
    this.meta = meta
  }

  addSheet(sheet: ReportSheet): void {
    this.sheets.push(layOut(this.meta, sheet))
  }

  /** Answers the name of the file; null when the user cancelled or it could not be saved, which he has been told. */
  async save(fileBase?: string): Promise<string | null> {
    const { title, branchName, exportedBy } = this.meta
    const parts = ['VOLMIRA', toNamePart(fileBase || title), ...(branchName ? [toNamePart(branchName)] : []), formatYmd()]
    const filename = `${parts.join('_')}.xlsx`
    const creator = getPharmacyName()
    const isSaved = await saveSpreadsheet(filename, this.sheets, { creator, modifiedBy: exportedBy || creator })
    return isSaved ? filename : null
  }
}

export const createReport = (meta: ReportMeta): ExcelReport => new ExcelReport(meta)

/** A report with one sheet. Answers like `save`. */
export function exportSimpleReport(meta: ReportMeta, sheet: Omit<ReportSheet, 'name'>): Promise<string | null> {
  const report = createReport(meta)
  report.addSheet({ ...sheet, name: meta.sheetName || meta.title.slice(0, 28) })
  return report.save(meta.sheetName || meta.title)
}
