import { clockTime, type DayKey, formatDateTime } from '#/core/days'
import type { CellStyle, CellValue, Sheet, SheetRow } from '#/core/files/spreadsheet'
import { sumMoney } from '#/core/money'
import { getDirectorName, getPharmacyName } from '#/core/session/pharmacy'
import { supplierBalance } from '../supplierDebt'
import type { Names, StatementRow, StatementSupplier } from './aktSverkaRows'

/** One distributor's account. A delivery raises what is owed (debit), a payment or a return lowers it (credit). */
export type StatementAccount = {
  supplier: StatementSupplier
  rows: readonly StatementRow[]
  /** What was owed before the first row. */
  initial: number
  debit: number
  credit: number
  balance: number
}

/**
 * The account from the day `from` on, or from its very beginning. On paper a register of goods (1-Variant) is settled like all others.
 */
export function toAccount(supplier: StatementSupplier, ledger: readonly StatementRow[], from: DayKey = ''): StatementAccount {
  const settled = { ...supplier, supplier_type: 'expense_based' } as const
  const initial = supplierBalance(
    settled,
    ledger.filter(({ sana }) => sana < from),
  ).debt
  const rows = ledger.filter(({ sana }) => sana >= from)
  const { incoming, payments, returns, debt } = supplierBalance({ ...settled, initial_debt: initial }, rows)
  return { supplier, rows, initial, debit: incoming, credit: sumMoney([payments, returns]), balance: debt }
}

export type RowNames = { staff: Names; branches: Names }

type StatementLine = {
  row: StatementRow
  time: string
  isDelivery: boolean
  /** What is owed after the row. */
  balance: number
  author?: string
  source?: string
}

export function* statementLines({ initial, rows }: StatementAccount, { staff, branches }: RowNames): Generator<StatementLine> {
  let balance = initial
  for (const row of rows) {
    const isDelivery = row.tur === 'qarz'
    balance = sumMoney([balance, isDelivery ? row.miqdor : -row.miqdor])
    const isDirectors = !isDelivery && row.payment_source === 'director'
    yield {
      row,
      time: clockTime(row.created_at),
      isDelivery,
      balance,
      author: staff.get(row.created_by ?? ''),
      source: isDirectors ? "Direktor mablag'i" : branches.get(row.branch_id ?? ''),
    }
  }
}

export function aktPeriodLabel(from?: DayKey, to?: DayKey): string {
  const days = [...new Set([from, to])].filter(Boolean)
  return days.join(' — ') || 'Barcha vaqt'
}

export const shortId = (id: string) => id.slice(0, 8).toUpperCase()

// The sheet --------------------------------------------------------------------------------------------------------------

export const AKT_MONEY_FORMAT = '#,##0;[Red](#,##0);"-"'

export const AKT_PALETTE = {
  gold: 'FFD4AF37',
  paleGold: 'FFF5E9B8',
  dark: 'FF1C1C1E',
  white: 'FFFFFFFF',
  green: 'FF1B7A3E',
  paleGreen: 'FFE7F7EC',
  red: 'FFB91C1C',
  paleRed: 'FFFBEAEA',
  lightGrey: 'FFF3F4F6',
  border: 'FFD1D5DB',
}

const COLUMNS: [header: string, width: number][] = [
  ['Sana', 26], // the captions of the head stand in this column too
  ['Soat', 8],
  ['Faktura raqami', 18],
  ['Harakat turi', 22],
  ['Izoh', 32],
  ['Debit (+)', 16],
  ['Kredit (-)', 16],
  ['Balans', 18],
  ['Bajaruvchi', 22],
  ["To'lov manbasi", 18],
  ['Record ID', 12],
]
const WIDTH = COLUMNS.length
const CLOSING_WIDTH = WIDTH - 1
const HEADER_ROW = 12

const { gold, paleGold, dark, white, green, paleGreen, red, paleRed, lightGrey, border } = AKT_PALETTE
const money = { format: AKT_MONEY_FORMAT }
const caption: CellStyle = { bold: true, color: dark, fill: paleGold, align: 'left' }
const band: CellStyle = { size: 11, bold: true, color: white, fill: dark, border }
const opening: CellStyle = { bold: true, italic: true, color: dark, fill: lightGrey, border }
const plain: CellStyle = { border }
const signature: CellStyle = { size: 11, bold: true, color: dark }

const STYLES = {
  pharmacy: { size: 16, bold: true, color: gold, fill: dark, align: 'center' },
  title: { size: 12, bold: true, color: dark, fill: paleGold, align: 'center' },
  value: { align: 'left' },
  debitSum: { size: 11, bold: true, color: green, align: 'left', ...money },
  creditSum: { size: 11, bold: true, color: red, align: 'left', ...money },
  debtSum: { size: 12, bold: true, color: gold, align: 'left', ...money },
  columnHeader: { ...band, align: 'center', wrap: true },
  openingBalance: { ...opening, italic: false, color: gold, ...money },
  text: { ...plain, wrap: true },
  invoice: { ...plain, font: 'Courier New', color: dark, bold: true },
  noInvoice: { ...plain, font: 'Courier New', color: dark },
  debit: { ...plain, bold: true, color: green, fill: paleGreen, ...money },
  credit: { ...plain, bold: true, color: red, fill: paleRed, ...money },
  balance: { ...plain, bold: true, color: gold, fill: paleGold, ...money },
  totalSum: { ...band, ...money },
  totalBalance: { ...band, color: gold, ...money },
  supplier: { size: 11, bold: true, color: dark, fill: paleGold, border },
  sentence: { italic: true, color: dark, align: 'center' },
  closing: { size: 9, italic: true, color: dark, align: 'center' },
} as const satisfies Record<string, CellStyle>

const BLANK: SheetRow = { values: [] }

/** One cell over the whole width. */
const across = (value: string, styles: CellStyle, height?: number, width = WIDTH): SheetRow => ({
  values: [value],
  styles: [styles],
  merged: [[1, width]],
  height,
})

/** A row with a few cells, by the letters of their columns. */
function cells(content: Record<string, [value: CellValue, style?: CellStyle]>, height?: number): SheetRow {
  const row: SheetRow & { styles: (CellStyle | undefined)[] } = { values: [], styles: [], height }
  for (let column = 0; column < WIDTH; column++) {
    const [value, style] = content[String.fromCharCode(65 + column)] ?? []
    row.values.push(value)
    row.styles.push(style)
  }
  return row
}

export type AktSverkaHeaderInfo = {
  title: string
  subtitle: string
  dateRange: string
  branch: string
  totalDebit: number
  totalCredit: number
  currentBalance: number
  exportedBy: string
}

function headerRows(info: AktSverkaHeaderInfo): SheetRow[] {
  const fact = (label: string, value: CellValue, style: CellStyle = STYLES.value): SheetRow => ({
    values: [label, value],
    styles: [caption, style],
    merged: [[2, WIDTH]],
  })
  return [
    across(`${getPharmacyName().toUpperCase()} — AKT SVERKA`, STYLES.pharmacy, 32),
    across(info.title, STYLES.title, 22),
    fact('Distribyutor / Kategoriya:', info.subtitle),
    fact("Sana oralig'i:", info.dateRange),
    fact('Filial:', info.branch),
    fact('Jami DEBIT (tovar):', info.totalDebit, STYLES.debitSum),
    fact("Jami KREDIT (to'lov):", info.totalCredit, STYLES.creditSum),
    fact('Joriy QARZDORLIK:', info.currentBalance, STYLES.debtSum),
    fact('Eksport vaqti:', formatDateTime(new Date())),
    fact('Eksport qildi:', info.exportedBy),
    BLANK,
    { values: COLUMNS.map(([header]) => header), styles: STYLES.columnHeader, height: 24 },
  ]
}

/** The name of a distributor needs the room of the notes too. */
const totalsRow = (label: string, { debit, credit, balance }: Pick<StatementAccount, 'debit' | 'credit' | 'balance'>): SheetRow => ({
  ...cells(
    {
      A: ['', band],
      D: [label, band],
      F: [debit, STYLES.totalSum],
      G: [credit, STYLES.totalSum],
      H: [balance, STYLES.totalBalance],
    },
    22,
  ),
  merged: [[4, 5]],
})

const rowStyles = (isDelivery: boolean, hasInvoice: boolean): (CellStyle | undefined)[] => [
  plain,
  plain,
  hasInvoice ? STYLES.invoice : STYLES.noInvoice,
  plain,
  STYLES.text,
  isDelivery ? STYLES.debit : undefined,
  isDelivery ? undefined : STYLES.credit,
  STYLES.balance,
  STYLES.text,
  STYLES.text,
  plain,
]

function toSheetRow({ row, time, isDelivery, balance, author = '—', source = '—' }: StatementLine): SheetRow {
  const kind = isDelivery ? '📥 Tovar kelishi' : "💳 To'lov"
  const sums = isDelivery ? [row.miqdor, undefined] : [undefined, row.miqdor]
  return {
    values: [row.sana, time, row.invoice_number ?? '', kind, row.sabab ?? '', ...sums, balance, author, source, shortId(row.id)],
    styles: rowStyles(isDelivery, Boolean(row.invoice_number)),
  }
}

function* accountRows(account: StatementAccount, names: RowNames, totalLabel: string): Generator<SheetRow> {
  yield cells({ A: ['—', opening], D: ["🔓 Boshlang'ich qoldiq", opening], H: [account.initial, STYLES.openingBalance] })
  for (const line of statementLines(account, names)) yield toSheetRow(line)
  yield totalsRow(totalLabel, account)
}

/** Where both sides sign. */
function closingRows(): SheetRow[] {
  const pharmacy = getPharmacyName().toUpperCase()
  const line = `(imzo) ${'_'.repeat(16)}`
  return [
    BLANK,
    BLANK,
    across('Hujjat akt-sverka tartibida tuzilgan va imzo asosida tasdiqlanadi', STYLES.sentence, undefined, CLOSING_WIDTH),
    BLANK,
    {
      ...cells({ B: ['DIREKTOR', signature], H: ['MUHARIR / BUXGALTER', signature] }),
      // One column is too narrow for either.
      merged: [
        [2, 3],
        [8, 9],
      ],
    },
    cells({ B: [getDirectorName()], H: ['_'.repeat(20)] }),
    cells({ B: [line], H: [line] }),
    BLANK,
    across(`${pharmacy} • Eksport: ${formatDateTime(new Date())} • Volmira`, STYLES.closing, undefined, CLOSING_WIDTH),
  ]
}

const toSheet = (name: string, rows: () => Generator<SheetRow>): Sheet => ({
  name,
  rows: { [Symbol.iterator]: rows },
  widths: COLUMNS.map(([, width]) => width),
  frozenRows: HEADER_ROW,
  print: {
    landscape: true,
    sideMargins: 0.4,
    endMargins: 0.5,
    repeatedRows: HEADER_ROW,
    repeatedFrom: HEADER_ROW,
    footer: `${getPharmacyName().toUpperCase()} — Akt Sverka`,
  },
})

export function supplierSheet(account: StatementAccount, names: RowNames, info: AktSverkaHeaderInfo): Sheet {
  return toSheet(account.supplier.nom.slice(0, 28) || 'Akt', function* () {
    yield* headerRows(info)
    yield* accountRows(account, names, 'JAMI')
    yield* closingRows()
  })
}

/** Every distributor in a block of its own. */
export function categorySheet(name: string, accounts: readonly StatementAccount[], names: RowNames, info: AktSverkaHeaderInfo): Sheet {
  return toSheet(name, function* () {
    yield* headerRows(info)
    for (const account of accounts) {
      const { nom, telefon, branch_id } = account.supplier
      const branch = `Filial: ${names.branches.get(branch_id ?? '') ?? '—'}`
      yield across(`▸ ${[nom, telefon, branch].filter(Boolean).join('  •  ')}`, STYLES.supplier, 22)
      yield* accountRows(account, names, `${nom} — Yakun`)
      yield BLANK
    }
    yield totalsRow('UMUMIY YAKUN', { debit: info.totalDebit, credit: info.totalCredit, balance: info.currentBalance })
    yield* closingRows()
  })
}
