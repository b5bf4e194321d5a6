import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { classifyExpense, type ExpenseClass } from '#/finance/financeCategories'
import { isAfterCutover } from '#/finance/financeTotals'
import { SALE_FIELDS, type SaleColumn } from '#/sales/saleFields'
import { salesMoneyTotal } from '#/sales/secondCash'

type Tables = Database['public']['Tables']
type Row<Table extends keyof Tables, Field extends keyof Tables[Table]['Row']> = Pick<Tables[Table]['Row'], Field>

/** The records of one branch and day. */
export type BranchDay = {
  sales: Row<'sales', 'id' | 'user_id' | SaleColumn | 'created_at'>[]
  expenses: Row<'expenses', 'id' | 'miqdor' | 'turi' | 'sabab' | 'created_at' | 'created_by' | 'source'>[]
  motivSales: Row<'motivation_sales', 'id' | 'employee_id' | 'quantity' | 'bonus_amount' | 'created_at'>[]
  motivPayouts: Row<'motivation_payouts', 'id' | 'employee_id' | 'amount' | 'note' | 'created_at'>[]
  srogSales: Row<'srog_sales', 'id' | 'user_id' | 'amount' | 'bonus_amount' | 'note' | 'created_at'>[]
  clientDebt: Row<'client_debt_payments', 'id' | 'amount' | 'paid_by' | 'created_at'>[]
  doctorBonus: Row<'doctor_bonus_payments', 'id' | 'amount' | 'izoh' | 'paid_by' | 'created_at'>[]
  salary: Row<'salary_payments', 'id' | 'user_id' | 'paid_amount' | 'oy' | 'yil' | 'expense_id' | 'created_at'>[]
  loans: Row<'employee_loans', 'id' | 'user_id' | 'miqdor' | 'sabab' | 'debt_source' | 'created_at'>[]
  supplier: Row<'supplier_transactions', 'id' | 'miqdor' | 'tur' | 'sabab' | 'payment_source' | 'created_by' | 'created_at'>[]
  collections: Row<'cash_collections', 'id' | 'amount' | 'payment_type' | 'submitted_by' | 'submitter_name' | 'note' | 'created_at'>[]
  /** What the director paid of the wages. Their expenses may stand under another day. */
  directorExpenseIds: readonly string[]
  /** Those expenses of the day that pay a doctor. His payment may stand under another day. */
  doctorExpenseIds: readonly string[]
  nameOf: NamesById
}

type DayFlowOperation = { id: string; time: string; actor: string; amount: number; note?: string | null; extra?: string | null }

type Kind = {
  label: string
  direction: 'in' | 'out' | 'neutral'
  /** Until the cut-over, when the takings were counted after what had been paid out of them. */
  countsInTurnover: boolean
}

/** Below the kinds of money of the sale, in this order. */
const KINDS = {
  client_debt: { label: 'Mijoz qarzi qaytdi', direction: 'in', countsInTurnover: false },
  real_expense: { label: 'Sof xarajat', direction: 'out', countsInTurnover: true },
  supplier: { label: "Supplier to'lovi", direction: 'out', countsInTurnover: true },
  doctor_bonus: { label: 'Shifokor bonusi', direction: 'out', countsInTurnover: true },
  motiv_payout: { label: "Motiv to'lovi", direction: 'out', countsInTurnover: true },
  motiv_sales: { label: 'Motiv sotuvi', direction: 'neutral', countsInTurnover: false },
  srog: { label: 'Srog sotuvi', direction: 'out', countsInTurnover: true },
  inkassatsiya: { label: 'Inkassatsiya', direction: 'neutral', countsInTurnover: false },
  loan: { label: 'Xodim qarzi', direction: 'out', countsInTurnover: false },
  salary: { label: 'Maosh', direction: 'out', countsInTurnover: true },
} satisfies Record<string, Kind>

export type DayFlowCategory = Kind & { key: string; total: number; txns: DayFlowOperation[] }

/** Where the branch's money came from and went to. What moved nothing is left out. */
export function buildDayFlowCategories(day: BranchDay): DayFlowCategory[] {
  const operations = operationsOf(day)
  const ofSales = SALE_FIELDS.map(({ column, chartLabel }) => ({
    key: column,
    label: chartLabel,
    direction: column === 'uyga_pul' ? ('out' as const) : ('in' as const),
    countsInTurnover: true,
    txns: list(day, day.sales, (sale) => ({ by: sale.user_id, amount: sale[column] })).filter(({ amount }) => amount > 0),
  }))
  const others = (Object.keys(KINDS) as (keyof typeof KINDS)[]).map((key) => ({ key, ...KINDS[key], txns: operations[key] }))
  return [...ofSales, ...others]
    .map((category) => ({ ...category, total: sumMoney(category.txns.map(({ amount }) => amount)) }))
    .filter(({ total }) => total > 0)
}

type Described = Omit<DayFlowOperation, 'id' | 'time' | 'actor'> & { by: string | null; signedAs?: string | null }

const list = <Entry extends { id: string; created_at: string }>(
  { nameOf }: BranchDay,
  entries: readonly Entry[],
  describe: (entry: Entry) => Described,
): DayFlowOperation[] =>
  entries.map((entry) => {
    const { by, signedAs, ...described } = describe(entry)
    return { id: entry.id, time: entry.created_at, actor: signedAs || (nameOf.get(by ?? '') ?? "Noma'lum"), ...described }
  })

function operationsOf(day: BranchDay): Record<keyof typeof KINDS, DayFlowOperation[]> {
  const expenses = (wanted: ExpenseClass, known: readonly string[] = []) =>
    day.expenses.filter(({ id, turi, source }) => classifyExpense(turi, source) === wanted && !known.includes(id))
  const describeExpense = ({ created_by, miqdor, sabab }: BranchDay['expenses'][number]) => ({
    by: created_by,
    amount: miqdor,
    note: sabab,
  })
  // Such an expense only repeats the record of the payment, if there is one.
  const orExpenses = (payments: DayFlowOperation[], ...repeated: Parameters<typeof expenses>) =>
    payments.length > 0 ? payments : list(day, expenses(...repeated), describeExpense)

  const paidSuppliers = day.supplier.filter(({ tur, payment_source }) => tur === 'tolov' && payment_source !== 'director')
  const paidWages = day.salary.filter(({ expense_id }) => !expense_id || !day.directorExpenseIds.includes(expense_id))
  const newLoans = day.loans.filter(({ debt_source }) => debt_source !== 'initial')
  return {
    client_debt: list(day, day.clientDebt, (row) => ({ by: row.paid_by, amount: row.amount })),
    real_expense: list(day, expenses('real_expense'), (row) => ({ ...describeExpense(row), extra: row.turi })),
    supplier: orExpenses(
      list(day, paidSuppliers, (row) => ({ by: row.created_by, amount: row.miqdor, note: row.sabab })),
      'supplier_payment',
    ),
    doctor_bonus: orExpenses(
      list(day, day.doctorBonus, (row) => ({ by: row.paid_by, amount: row.amount, note: row.izoh })),
      'doctor_bonus',
      day.doctorExpenseIds,
    ),
    motiv_payout: list(day, day.motivPayouts, (row) => ({ by: row.employee_id, amount: row.amount, note: row.note })),
    motiv_sales: list(day, day.motivSales, (row) => ({ by: row.employee_id, amount: row.bonus_amount, extra: `Miqdor: ${row.quantity}` })),
    srog: list(day, day.srogSales, (row) => ({
      by: row.user_id,
      amount: row.amount,
      note: row.note,
      extra: `Bonus: ${fmtSom(row.bonus_amount)}`,
    })),
    inkassatsiya: list(day, day.collections, (row) => ({
      by: row.submitted_by,
      signedAs: row.submitter_name,
      amount: row.amount,
      note: row.note,
      extra: row.payment_type,
    })),
    loan: list(day, newLoans, (row) => ({ by: row.user_id, amount: row.miqdor, note: row.sabab })),
    salary: list(day, paidWages, (row) => ({ by: row.user_id, amount: row.paid_amount, extra: `${row.oy}/${row.yil}` })),
  }
}

/** Until the cut-over, what was paid out of the takings counts besides. */
export function dayTurnover(date: DayKey, sales: BranchDay['sales'], categories: readonly DayFlowCategory[]): number {
  if (isAfterCutover(date)) return salesMoneyTotal(sales)
  return sumMoney(categories.map(({ countsInTurnover, total }) => (countsInTurnover ? total : 0)))
}
