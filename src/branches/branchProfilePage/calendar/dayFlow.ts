import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import type { NamesById } from '#/core/query/referenceData'
import { classifyExpense, type ExpenseClass } from '#/finance/financeCategories'
import { isAfterCutover } from '#/finance/financeTotals'
import { ANALYSED_FIELDS, type SaleColumn } from '#/sales/saleFields'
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

export type DayFlowOperation = { id: string; time: string; actor: string; amount: number; note?: string | null; extra?: string | null }

export type DayFlowCategory = {
  key: string
  label: string
  direction: 'in' | 'out' | 'neutral'
  countsInTurnover: boolean
  total: number
  txns: DayFlowOperation[]
}

/** Where the branch's money came from and went to. What moved nothing is left out. */
export function buildDayFlowCategories(day: BranchDay): DayFlowCategory[] {
  const nameOf = (id: string | null) => day.nameOf.get(id ?? '') ?? "Noma'lum"
  const expensesOf = (wanted: ExpenseClass) =>
    day.expenses
      .filter(({ turi, source }) => classifyExpense(turi, source) === wanted)
      .map(({ id, miqdor, created_by, created_at, sabab, turi }) => ({
        expense: { id, time: created_at, actor: nameOf(created_by), amount: miqdor, note: sabab },
        turi,
      }))
  // Such an expense only repeats the record of the payment, if there is one.
  const orExpenses = (records: DayFlowOperation[], wanted: ExpenseClass, known: readonly string[] = []) =>
    records.length > 0
      ? records
      : expensesOf(wanted)
          .map(({ expense }) => expense)
          .filter(({ id }) => !known.includes(id))

  const categories: Omit<DayFlowCategory, 'total'>[] = [
    ...ANALYSED_FIELDS.map(({ column, chartLabel }) => ({
      key: column,
      label: chartLabel,
      direction: column === 'uyga_pul' ? ('out' as const) : ('in' as const),
      countsInTurnover: true,
      txns: day.sales
        .filter((sale) => sale[column] > 0)
        .map((sale) => ({ id: sale.id, time: sale.created_at, actor: nameOf(sale.user_id), amount: sale[column] })),
    })),
    {
      key: 'client_debt',
      label: 'Mijoz qarzi qaytdi',
      direction: 'in',
      countsInTurnover: false,
      txns: day.clientDebt.map((row) => ({ id: row.id, time: row.created_at, actor: nameOf(row.paid_by), amount: row.amount })),
    },
    {
      key: 'real_expense',
      label: 'Sof xarajat',
      direction: 'out',
      countsInTurnover: true,
      txns: expensesOf('real_expense').map(({ expense, turi }) => ({ ...expense, extra: turi })),
    },
    {
      key: 'supplier',
      label: "Supplier to'lovi",
      direction: 'out',
      countsInTurnover: true,
      txns: orExpenses(
        day.supplier
          .filter((row) => row.tur === 'tolov' && row.payment_source !== 'director')
          .map((row) => ({ id: row.id, time: row.created_at, actor: nameOf(row.created_by), amount: row.miqdor, note: row.sabab })),
        'supplier_payment',
      ),
    },
    {
      key: 'doctor_bonus',
      label: 'Shifokor bonusi',
      direction: 'out',
      countsInTurnover: true,
      txns: orExpenses(
        day.doctorBonus.map((row) => ({
          id: row.id,
          time: row.created_at,
          actor: nameOf(row.paid_by),
          amount: row.amount,
          note: row.izoh,
        })),
        'doctor_bonus',
        day.doctorExpenseIds,
      ),
    },
    {
      key: 'motiv_payout',
      label: "Motiv to'lovi",
      direction: 'out',
      countsInTurnover: true,
      txns: day.motivPayouts.map((row) => ({
        id: row.id,
        time: row.created_at,
        actor: nameOf(row.employee_id),
        amount: row.amount,
        note: row.note,
      })),
    },
    {
      key: 'motiv_sales',
      label: 'Motiv sotuvi',
      direction: 'neutral',
      countsInTurnover: false,
      txns: day.motivSales.map((row) => ({
        id: row.id,
        time: row.created_at,
        actor: nameOf(row.employee_id),
        amount: row.bonus_amount,
        extra: `Miqdor: ${row.quantity}`,
      })),
    },
    {
      key: 'srog',
      label: 'Srog sotuvi',
      direction: 'out',
      countsInTurnover: true,
      txns: day.srogSales.map((row) => ({
        id: row.id,
        time: row.created_at,
        actor: nameOf(row.user_id),
        amount: row.amount,
        note: row.note,
        extra: `Bonus: ${fmtSom(row.bonus_amount)}`,
      })),
    },
    {
      key: 'inkassatsiya',
      label: 'Inkassatsiya',
      direction: 'neutral',
      countsInTurnover: false,
      txns: day.collections.map((row) => ({
        id: row.id,
        time: row.created_at,
        actor: row.submitter_name || nameOf(row.submitted_by),
        amount: row.amount,
        note: row.note,
        extra: row.payment_type,
      })),
    },
    {
      key: 'loan',
      label: 'Xodim qarzi',
      direction: 'out',
      countsInTurnover: false,
      txns: day.loans
        .filter(({ debt_source }) => debt_source !== 'initial')
        .map((row) => ({ id: row.id, time: row.created_at, actor: nameOf(row.user_id), amount: row.miqdor, note: row.sabab })),
    },
    {
      key: 'salary',
      label: 'Maosh',
      direction: 'out',
      countsInTurnover: true,
      txns: day.salary
        .filter(({ expense_id }) => !expense_id || !day.directorExpenseIds.includes(expense_id))
        .map((row) => ({
          id: row.id,
          time: row.created_at,
          actor: nameOf(row.user_id),
          amount: row.paid_amount,
          extra: `${row.oy}/${row.yil}`,
        })),
    },
  ]
  return categories
    .map((category) => ({ ...category, total: sumMoney(category.txns.map(({ amount }) => amount)) }))
    .filter(({ total }) => total > 0)
}

/** Until the cut-over, what was paid out of the takings counts besides. */
export function dayTurnover(date: DayKey, sales: BranchDay['sales'], categories: readonly DayFlowCategory[]): number {
  if (isAfterCutover(date)) return salesMoneyTotal(sales)
  return sumMoney(categories.map(({ countsInTurnover, total }) => (countsInTurnover ? total : 0)))
}
