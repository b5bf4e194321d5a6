import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, todayYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { coversWage } from '#/payroll/salaryBoard'
import { REGISTER_FIELDS } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { fetchAvgUstama } from '#/sales/useAvgUstama'
import { type SupplierTxTotalRow, supplierBalances } from '#/suppliers/supplierDebt'
import { fetchSupplierTxTotals } from '#/suppliers/supplierTxTotals'
import { computeFinanceTotals, type FinanceRows, NO_ROWS, NOT_IN_PROFIT, splitRows } from '../financeTotals'
import { fetchOpenBranches, fetchReportRows, fetchSuppliers } from '../periodRows'

export type AuditStatus = 'ok' | 'warning' | 'error'

export type AuditRow = {
  category: string
  label: string
  value: number
  expected?: number
  status: AuditStatus
  note?: string
}

export type Books = FinanceRows & {
  /** The average markup. */
  ustama: { today: number; ever: number }
  /** Of the month in which the audit runs. */
  salaryPayments: readonly {
    user_id: string
    jami_maosh: number
    paid_amount: number
    loan_deduction: number
    jarima: number
    expenses: { miqdor: number; is_deleted: boolean } | null
    cycle_id: string | null
    salary_cycles: { base_salary: number } | null
  }[]
  suppliers: readonly { id: string; initial_debt: number }[]
  supplierTotals: readonly SupplierTxTotalRow[]
  branches: readonly { id: string; nom: string }[]
}

/** Checks the books of the whole pharmacy; it only reads. */
export async function runFinanceAudit(): Promise<AuditRow[]> {
  const today = todayYmd()
  const [rows, ustamaOfToday, ustamaEver, salaryPayments, suppliers, supplierTotals, branches] = await Promise.all([
    fetchReportRows({}),
    fetchAvgUstama(today, today),
    fetchAvgUstama('2000-01-01', today),
    fetchSalaryPayments(today),
    fetchSuppliers(),
    fetchSupplierTxTotals(),
    fetchOpenBranches(),
  ])
  const current = suppliers.filter(({ archived_at }) => !archived_at)
  const ustama = { today: ustamaOfToday, ever: ustamaEver }
  return auditBooks({ ...rows, ustama, salaryPayments, suppliers: current, supplierTotals, branches }, today)
}

function fetchSalaryPayments(today: DayKey) {
  const ofMonth = () =>
    backendClient
      .from('salary_payments')
      .select(
        'user_id, jami_maosh, paid_amount, loan_deduction, jarima, cycle_id, salary_cycles(base_salary), expenses(miqdor, is_deleted)',
      )
      .match({ ...monthOf(today), is_deleted: false })
  return fetchAllPages((first, last) => ofMonth().order('id').range(first, last), { pageSize: 1000 })
}

/** What a run ends with that could not read the books. */
export const failedAudit = (error: unknown): AuditRow => ({
  category: 'Xato',
  label: 'Audit xatosi',
  value: 0,
  status: 'error',
  note: toFriendlyError(error, 'Audit jarayonida xatolik yuz berdi'),
})

const monthOf = (day: DayKey) => ({ oy: Number(day.slice(5, 7)), yil: Number(day.slice(0, 4)) })
const isNegative = (amount: unknown) => toAmount(amount) < 0

export function auditBooks(books: Books, today: DayKey): AuditRow[] {
  return [
    ...auditSales(books),
    ...auditExpenses(books),
    ...auditSalaries(books, today),
    ...auditSuppliers(books),
    ...auditResults(books, today),
  ]
}

function auditSales({ sales, branches }: Books): AuditRow[] {
  const category = 'Savdo'
  const income = salesRegisterTotal(sales)
  const negative = sales.filter((sale) => REGISTER_FIELDS.some(({ column }) => isNegative(sale[column]))).length
  const sellers = new Set(sales.map(({ branch_id }) => branch_id))
  const idle = branches.filter(({ id }) => !sellers.has(id))
  return [
    { category, label: 'Jami daromad (barcha vaqt)', value: income, status: income >= 0 ? 'ok' : 'error' },
    {
      category,
      label: 'Manfiy savdo yozuvlari',
      value: negative,
      ...found(negative > 0, 'error', `${negative} ta manfiy qiymatli yozuv topildi`),
    },
    {
      category,
      label: 'Savdosiz filiallar',
      value: idle.length,
      ...found(idle.length > 0, 'warning', idle.map(({ nom }) => nom).join(', ')),
    },
  ]
}

function auditExpenses({ expenses }: Books): AuditRow[] {
  const category = 'Xarajatlar'
  const negative = expenses.filter(({ miqdor }) => isNegative(miqdor)).length
  return [
    { category, label: 'Jami xarajatlar (barcha vaqt)', value: sumSpent(expenses), status: 'ok' },
    {
      category,
      label: 'Manfiy xarajat yozuvlari',
      value: negative,
      ...found(negative > 0, 'error', `${negative} ta manfiy xarajat topildi`),
    },
  ]
}

/** The full salary is an expense; what is kept back for a loan lowers only the money that is handed over. */
function auditSalaries({ salaryPayments }: Books, today: DayKey): AuditRow[] {
  const category = 'Oylik'
  const { oy, yil } = monthOf(today)
  const earned = sumMoney(salaryPayments.map(({ jami_maosh }) => jami_maosh))
  const deducted = sumMoney(salaryPayments.map(({ loan_deduction }) => loan_deduction))
  const booked = sumMoney(salaryPayments.map(({ expenses }) => (expenses?.is_deleted ? 0 : expenses?.miqdor)))
  const difference = Math.abs(sumMoney([booked, -earned]))
  return [
    { category, label: `${oy}/${yil} jami hisoblangan`, value: earned, status: 'ok' },
    { category, label: `${oy}/${yil} naqd to'langan`, value: sumMoney(salaryPayments.map(({ paid_amount }) => paid_amount)), status: 'ok' },
    { category, label: `${oy}/${yil} qarzdan chegirma`, value: deducted, status: 'ok' },
    {
      category,
      label: 'Oylik xarajat moslik (salary vs expense)',
      value: booked,
      expected: earned,
      ...(difference < 1
        ? { status: 'ok', note: "Oylik to'liq xarajat sifatida to'g'ri yozilgan" }
        : { status: 'warning', note: `Farq: ${fmtSom(difference)}. Oylik maosh to'liq xarajat sifatida yozilishi kerak.` }),
    },
    {
      category,
      label: 'Chegirma xarajatga kiritilmaganmi?',
      value: deducted,
      status: 'ok',
      note: "Chegirmalar faqat naqd to'lovni kamaytiradi, xarajat emas — bu to'g'ri",
    },
  ]
}

/** Returned goods lower no debt here. */
function auditSuppliers({ suppliers, supplierTotals }: Books): AuditRow[] {
  const category = 'Distribyutorlar'
  const balances = [...supplierBalances(suppliers, supplierTotals).values()]
  const debts = balances.map(({ initialDebt, incoming, payments }) => sumMoney([initialDebt, incoming, -payments]))
  const overpaid = debts.filter(isNegative).length
  return [
    { category, label: 'Jami distribyutor qarz', value: sumMoney(debts), status: 'ok' },
    {
      category,
      label: 'Manfiy qarzli distribyutorlar',
      value: overpaid,
      ...found(overpaid > 0, 'warning', `${overpaid} ta distribyutorda to'lov qarzdan oshib ketgan (ortiqcha to'lov)`),
    },
  ]
}

function auditResults(books: Books, today: DayKey): AuditRow[] {
  const { expenses, salaryPayments, ustama } = books
  const ofToday = splitRows(books, ({ sana }) => sana).get(today) ?? NO_ROWS
  const { daromad: income, netProfit: profit } = computeFinanceTotals(ofToday, ustama.today)
  const spent = sumSpent(expenses.filter(({ sana }) => sana === today))
  const profitEver = computeFinanceTotals(books, ustama.ever).netProfit
  const repeated = salaryPayments.length - new Set(salaryPayments.map(({ user_id }) => user_id)).size
  return [
    { category: 'Bugungi', label: 'Bugungi daromad', value: income, status: 'ok' },
    { category: 'Bugungi', label: 'Bugungi xarajat', value: spent, status: 'ok' },
    {
      category: 'Bugungi',
      label: 'Bugungi sof foyda',
      value: profit,
      ...found(profit < 0, 'warning', 'Bugungi xarajatlar daromaddan oshib ketgan'),
    },
    { category: 'Umumiy', label: 'Umumiy sof foyda', value: profitEver, status: profitEver >= 0 ? 'ok' : 'warning', note: NOT_IN_PROFIT },
    {
      category: "Ma'lumot sifati",
      label: "Takroriy oylik to'lovlar",
      value: repeated,
      ...found(repeated > 0, 'error', `${repeated} ta takroriy oylik yozuv topildi — tekshirilishi kerak`),
    },
    auditOverpaid(salaryPayments),
  ]
}

/** An advance makes a second payment, and is no fault. Wages paid twice are more than the period's wage. */
function auditOverpaid(salaryPayments: Books['salaryPayments']): AuditRow {
  const cycles = [...groupBy(salaryPayments, ({ cycle_id }) => cycle_id)].flatMap(([, payments]) => {
    const base = toAmount(payments[0]?.salary_cycles?.base_salary)
    const due = Math.max(0, sumMoney([base, ...payments.map(({ jarima }) => -jarima)]))
    const paid = sumMoney(payments.map(({ jami_maosh }) => jami_maosh))
    return base === 0 || coversWage(due, paid) ? [] : sumMoney([paid, -due])
  })
  return {
    category: "Ma'lumot sifati",
    label: "Maoshidan ortiq to'langan davrlar",
    value: sumMoney(cycles),
    ...found(cycles.length > 0, 'error', `${cycles.length} ta davr uchun maoshidan ortiq to'langan`),
    ...(cycles.length === 0 && { note: "Hech bir davr uchun maoshidan ortiq to'lanmagan" }),
  }
}

const found = (isFault: boolean, status: AuditStatus, note: string): Pick<AuditRow, 'status' | 'note'> =>
  isFault ? { status, note } : { status: 'ok' }

const sumSpent = (expenses: Books['expenses']) => sumMoney(expenses.map(({ miqdor }) => miqdor))
