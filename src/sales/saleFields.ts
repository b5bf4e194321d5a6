import { sumMoney, toAmount } from '#/core/money'

/**
 * What goes through the register. Every total of the takings is `registerTotal` and the parts that it counts besides, so a new channel
 * counts everywhere. Reports that give each channel a column of its own name them one by one, beginning with `computeFinanceTotals`.
 */
export const REGISTER_FIELDS = [
  {
    column: 'naxt',
    label: 'Bank naqt puli',
    reportLabel: 'Bank naxt',
    chartLabel: 'Bank naqt puli',
    entryKey: 'haqiqiy_naxt',
    entryLabel: 'Bank naqt puli (kassani sanab yozing)',
    heading: 'Naqd',
    historyLabel: '💵 Naqd',
  },
  {
    column: 'humo',
    label: 'Humo',
    reportLabel: 'Humo',
    chartLabel: 'Humo',
    entryKey: 'humo',
    entryLabel: 'Humo',
    heading: 'Humo',
    historyLabel: '💳 Humo',
  },
  {
    column: 'uzkard',
    label: 'UzCard',
    reportLabel: 'Uzcard',
    chartLabel: 'Uzcard',
    entryKey: 'uzkard',
    entryLabel: 'UzCard',
    heading: 'UzCard',
    historyLabel: '💳 UzCard',
  },
  {
    column: 'click',
    label: 'Click',
    reportLabel: 'Click',
    chartLabel: 'Click',
    entryKey: 'click',
    entryLabel: 'Click',
    heading: 'Click',
    historyLabel: '📱 Click',
  },
] as const

const OTHER_FIELDS = [
  {
    column: 'qora_kassa',
    label: 'Qora kassa',
    reportLabel: 'Qora kassa',
    chartLabel: 'Qora kassa',
    entryKey: 'qora_kassa',
    entryLabel: 'Qora kassa',
    heading: 'Q. kassa',
    historyLabel: '🖤 Qora kassa',
  },
  {
    column: 'uyga_pul',
    label: 'Ikkinchi kassa',
    reportLabel: 'Ikkinchi kassa',
    chartLabel: 'Ikkinchi kassa',
    entryKey: 'uyga_pul',
    entryLabel: 'Ikkinchi kassa',
    heading: 'Ikkinchi kassa',
    historyLabel: '🏠 Ikkinchi kassa',
  },
  {
    column: 'ortiqcha_summa',
    label: 'Ortiqcha summa',
    reportLabel: 'Ortiqcha summa',
    chartLabel: 'Ortiqcha summa',
    entryKey: 'ortiqcha_summa',
    entryLabel: "Ortiqcha summa (chekda yo'q, kassada bor)",
    heading: 'Ortiqcha',
    historyLabel: '➕ Ortiqcha',
  },
] as const

/** The payment channels of a day's takings, in the order of every screen that lists them. */
export const SALE_FIELDS = [...REGISTER_FIELDS, ...OTHER_FIELDS] as const

export type RegisterColumn = (typeof REGISTER_FIELDS)[number]['column']
export type SaleColumn = (typeof SALE_FIELDS)[number]['column']

type ColumnList<Fields> = Fields extends readonly [{ column: infer First extends string }, ...infer Others]
  ? Others extends readonly []
    ? First
    : `${First}, ${ColumnList<Others>}`
  : never

/** For a `select`: "naxt, humo, …" */
export const REGISTER_COLUMNS = REGISTER_FIELDS.map(({ column }) => column).join(', ') as ColumnList<typeof REGISTER_FIELDS>
export const SALE_COLUMNS = SALE_FIELDS.map(({ column }) => column).join(', ') as ColumnList<typeof SALE_FIELDS>

/** The channels that analyses tell apart; the surplus is none. */
export const ANALYSED_FIELDS = SALE_FIELDS.filter((field) => field.column !== 'ortiqcha_summa')

/** The amounts of a sale: numbers of a row, or texts of a form. */
export type SaleValues = Partial<Record<SaleColumn, number | string | null>>

/** What a new sale stores: takings are never negative. */
export function normalizeSaleValues(values: SaleValues): Record<SaleColumn, number> {
  const amounts = SALE_FIELDS.map(({ column }) => [column, Math.max(0, toAmount(values[column]))])
  return Object.fromEntries(amounts)
}

/** Everything that was taken in, off-book cash included. The screens that enter and list sales each show a total of their own. */
export function saleTotal(values: SaleValues): number {
  return sumMoney(Object.values(normalizeSaleValues(values)))
}

/** "Bank naqd + Click + terminallar". */
export function registerTotal(sale: SaleValues): number {
  return sumMoney(REGISTER_FIELDS.map(({ column }) => sale[column]))
}

/** "Daromad" in the sales history. */
export function historyIncome(sale: SaleValues): number {
  return sumMoney([registerTotal(sale), sale.ortiqcha_summa])
}

/** "Jami aylanma" in the sales history. */
export function historyTurnover(sale: SaleValues): number {
  return sumMoney([historyIncome(sale), sale.qora_kassa, sale.uyga_pul])
}
