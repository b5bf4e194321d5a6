import type { Database } from '#/core/backend/database'
import { type DayKey, formatDateDmy } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { RegisterColumn, SaleColumn, SaleValues } from '#/sales/saleFields'
import { SECOND_CASH_CUTOVER_DATE, salesMoneyTotal, salesRegisterTotal } from '#/sales/secondCash'
import { DEFAULT_USTAMA, ustamaProfit } from '#/sales/ustama'
import { type ExpenseInput, sumExpenses } from './financeCategories'

type SupplierRow = Database['public']['Tables']['supplier_transactions']['Row']

export const isAfterCutover = (day?: DayKey | null): boolean => (day ?? '') >= SECOND_CASH_CUTOVER_DATE

/** Beside a figure of a period that begins earlier, for what counts only until then. */
export const UNTIL_CUTOVER = `${formatDateDmy(SECOND_CASH_CUTOVER_DATE)} gacha`

/** Beside the turnover of a period that begins on this day: other figures of the takings count other kinds of money. */
export const describeTurnover = (from: DayKey): string =>
  isAfterCutover(from)
    ? 'Ortiqcha summa bilan, qora kassasiz'
    : `Ortiqcha summa bilan; ${UNTIL_CUTOVER} qora kassa va kassadan to'langan pullar ham`

/** Beside a net profit. */
export const NOT_IN_PROFIT = 'Oylik va shifokor bonusi ayrilmagan'

/** An income that counts what is left in the second cash. */
export const INCOME_PARTS = 'Naqd + Humo + UzCard + Click + ikkinchi kassa qoldig‘i'

/** Beside such an income. */
export const describeIncome = (income: number): string | undefined =>
  income < 0 ? 'Ikkinchi kassadan (masalan, oylik uchun) savdo tushumidan ko‘p pul chiqqan' : undefined

/** Where and when a record counts. */
type Booked = { sana: DayKey; branch_id?: string | null }

/** What a pharmacy or a branch took in and paid out, in a period or on one day. */
export type FinanceRows = {
  sales: readonly (Booked & SaleValues & { haqiqiy_naxt?: number | null })[]
  /** Goods that customers brought back. */
  returns: readonly (Booked & { summa: number })[]
  expenses: readonly (Booked & ExpenseInput)[]
  /** The ledger of the distributors. */
  supplierRows: readonly (Booked & Pick<SupplierRow, 'miqdor' | 'tur'> & { payment_source?: string | null })[]
  payouts: readonly (Booked & { amount: number })[]
  srogSales: readonly (Booked & { amount: number })[]
}

export const NO_ROWS: FinanceRows = { sales: [], returns: [], expenses: [], supplierRows: [], payouts: [], srogSales: [] }

export type FinanceTotals = ReturnType<typeof computeFinanceTotals>

/** Turnover, profit and what they are made of. Every page and workbook that names them asks here. */
export function computeFinanceTotals(rows: FinanceRows, ustama = DEFAULT_USTAMA) {
  const { sales, expenses, supplierRows } = rows
  const expensesOf = sumExpenses(expenses)
  const realExpense = expensesOf('real_expense')
  const turnover = sumMoney([salesMoneyTotal(sales), paidBeforeCutover(rows)])
  const sold = sumMoney([turnover, ...rows.returns.map(({ summa }) => -summa)])
  const { gross, net } = ustamaProfit(sold, ustama, realExpense)
  return {
    ...sumSales(sales),
    realExpense,
    salary: expensesOf('salary'),
    doctorBonus: expensesOf('doctor_bonus'),
    directorExpense: expensesOf('director_expense'),
    supplierPayment: sumPayments(supplierRows.filter(isPayment), expensesOf),
    turnover,
    grossProfit: gross,
    netProfit: net,
  }
}

function sumSales(sales: readonly SaleValues[]) {
  const sumOf = (column: SaleColumn) => sumMoney(sales.map((sale) => sale[column]))
  // A new channel does not compile until it stands here. Pages and workbooks that give each channel a column want it too.
  const channels = {
    naxt: sumOf('naxt'),
    humo: sumOf('humo'),
    uzkard: sumOf('uzkard'),
    click: sumOf('click'),
  } satisfies Record<RegisterColumn, number>
  return {
    ...channels,
    terminal: sumMoney([channels.humo, channels.uzkard]),
    /** The four channels alone. */
    daromad: salesRegisterTotal(sales),
    qoraKassa: sumOf('qora_kassa'),
    uygaPul: sumOf('uyga_pul'),
    surplus: sumOf('ortiqcha_summa'),
  }
}

const isPayment = ({ tur }: FinanceRows['supplierRows'][number]) => tur === 'tolov'

/** Older books have the distributors' payments among the expenses. */
const sumPayments = (payments: FinanceRows['supplierRows'], expensesOf: ReturnType<typeof sumExpenses>) =>
  sumMoney(payments.map(({ miqdor }) => miqdor)) || expensesOf('supplier_payment')

/** Until the cut-over a day's takings were counted after its payments. The turnover adds them back, but not what the director paid. */
function paidBeforeCutover({ sales, expenses, supplierRows, payouts, srogSales }: FinanceRows): number {
  const earlier = <Row extends Booked>(rows: readonly Row[]) => rows.filter(({ sana }) => !isAfterCutover(sana))
  const expensesOf = sumExpenses(earlier(expenses))
  const payments = earlier(supplierRows).filter((row) => isPayment(row) && row.payment_source !== 'director')
  return sumMoney([
    ...earlier(sales).map((sale) => sale.qora_kassa),
    ...(['real_expense', 'salary', 'doctor_bonus'] as const).map(expensesOf),
    sumPayments(payments, expensesOf),
    ...earlier([...payouts, ...srogSales]).map(({ amount }) => amount),
  ])
}

/** The same rows in groups, such as days or branches. What only the director paid, and goods that came in, make no group of their own. */
export function splitRows(rows: FinanceRows, keyOf: (row: Booked) => string): Map<string, FinanceRows> {
  const sales = groupBy(rows.sales, keyOf)
  const returns = groupBy(rows.returns, keyOf)
  const expenses = groupBy(
    rows.expenses.filter(({ source }) => source !== 'director'),
    keyOf,
  )
  const supplierRows = groupBy(rows.supplierRows.filter(isPayment), keyOf)
  const payouts = groupBy(rows.payouts, keyOf)
  const srogSales = groupBy(rows.srogSales, keyOf)
  const keys = new Set([sales, returns, expenses, supplierRows, payouts, srogSales].flatMap((groups) => [...groups.keys()]))
  const groupOf = (key: string): FinanceRows => ({
    sales: sales.get(key) ?? [],
    returns: returns.get(key) ?? [],
    expenses: expenses.get(key) ?? [],
    supplierRows: supplierRows.get(key) ?? [],
    payouts: payouts.get(key) ?? [],
    srogSales: srogSales.get(key) ?? [],
  })
  return new Map([...keys].map((key) => [key, groupOf(key)]))
}
