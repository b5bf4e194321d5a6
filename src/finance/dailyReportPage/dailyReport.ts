import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import type { NamesById } from '#/core/query/referenceData'
import { tashkentTime } from '#/core/tashkent'
import { isEmployeeLoanExpenseType, loanIssuesFromLedger } from '#/payroll/employeeLoanAccounting'
import { SALE_FIELDS, type SaleColumn, type SaleValues } from '#/sales/saleFields'
import {
  type CashDayStatusInfo,
  type CashLedgerEntry,
  cashDayStatus,
  HAND_OVERS,
  salesMoneyTotal,
  summarizeLedger,
} from '#/sales/secondCash'
import type { HandOverOfDay } from '#/sales/useCashLedger'
import { ustamaProfit } from '#/sales/ustama'
import { isRealExpense } from '../financeCategories'

export type ReportItem = { id: string; title: string; amount: number; note?: string | null }
export type DailyReport = ReturnType<typeof buildDailyReport>

// The second cash --------------------------------------------------------------------------------------------------------

/**
 * What the second cash took in and spent on a day. Money that was handed over is not spent, so only the day's status
 * knows of hand-overs.
 */
export function readCashDay(ledger: readonly CashLedgerEntry[]) {
  const movements = ledger.filter((row) => !row.reversed_at && !row.reversal_of_id && !HAND_OVERS.includes(row.category))
  const summary = summarizeLedger(movements)
  return {
    movements,
    ...summary,
    /** Repaid debts and the like: cash that no sale has brought. */
    otherInflow: summary.inflow.filter(({ category }) => category !== 'sale_second_cash' && category !== 'surplus'),
    status: cashDayStatus(summarizeLedger(ledger)),
  }
}

/**
 * None for a day on which the branch sold, but nothing moved the second cash: that is no empty day. None for one that spent what lay there
 * from the days before, which is no shortage, and none for one whose money later days have spent: nobody waits for it.
 */
export function statusOfDay({
  ledger,
  sales,
  handOver,
}: Pick<ReportRecords, 'ledger' | 'sales' | 'handOver'>): CashDayStatusInfo | undefined {
  const { status } = readCashDay(ledger)
  if (status.key === 'empty' && sales.length > 0) return undefined
  if (status.key === 'negative' && !handOver.isShort) return undefined
  if (status.key !== 'awaiting_collection' || !handOver.isSettled) return status
  return handOver.handedOver > 0 ? { key: 'clean', label: 'Kassa yopilgan', hint: 'Kunning puli topshirilgan' } : undefined
}

/** The ids of the records behind a day's movements. */
export function findReferences(ledger: readonly CashLedgerEntry[]) {
  const { movements } = readCashDay(ledger)
  const idsOf = (category: string) =>
    [...new Set(movements.flatMap((row) => (row.category === category && row.direction === 'out' && row.ref_id) || []))].sort()
  return {
    expenses: idsOf('expense'),
    supplierPayments: idsOf('supplier_payment'),
    loans: idsOf('employee_loan_issued'),
    credits: idsOf('client_debt_issued'),
  }
}
export type LedgerReferences = ReturnType<typeof findReferences>

// Records behind the movements -------------------------------------------------------------------------------------------

type Expense = { id: string; turi: string | null; sabab: string | null; miqdor: number }
type SupplierPayment = {
  id: string
  miqdor: number
  sabab: string | null
  invoice_number: string | null
  suppliers: { nom: string } | null
}
type Loan = Parameters<typeof loanIssuesFromLedger>[1][number]
type ReportDetails = { expenses: readonly Expense[]; supplierPayments: readonly SupplierPayment[]; loans: readonly Loan[] }

const describePayment = ({ invoice_number, sabab }: SupplierPayment) =>
  [invoice_number && `faktura ${invoice_number}`, sabab].filter(Boolean).join(', ')

/** One item for each movement of the category, in the words of the record that caused it. */
export function receiptOutflowItems(
  category: 'expense' | 'supplier_payment',
  movements: readonly CashLedgerEntry[],
  { expenses, supplierPayments }: ReportDetails,
): ReportItem[] {
  const describe = (recordId: string | null) => {
    if (category === 'expense') {
      const expense = expenses.find(({ id }) => id === recordId)
      return { title: expense?.turi || 'Xarajat', note: expense?.sabab, isLoan: isEmployeeLoanExpenseType(expense?.turi) }
    }
    const payment = supplierPayments.find(({ id }) => id === recordId)
    return { title: payment?.suppliers?.nom || 'Distribyutor', note: payment && describePayment(payment) }
  }
  return movements
    .filter((row) => row.category === category && row.direction !== 'in')
    .map((row) => ({ row, ...describe(row.ref_id) }))
    .filter(({ isLoan }) => !isLoan)
    .map(({ row, title, note }) => ({ id: row.id, title, amount: toAmount(row.amount), note: note || row.note }))
}

type ExternalPayment = SupplierPayment & { payment_source: string | null }
type DirectorLoan = { id: string; user_id: string; miqdor: number; sabab: string | null }

/** Paid on the day from other money than the branch's second cash: told, but counted nowhere. */
export function listExternalItems(payments: readonly ExternalPayment[], loans: readonly DirectorLoan[], names: NamesById): ReportItem[] {
  return [
    ...payments.map((payment) => ({
      id: payment.id,
      title: `${payment.suppliers?.nom || 'Distribyutor'} (${payment.payment_source === 'click' ? 'Click' : 'Direktor'})`,
      amount: toAmount(payment.miqdor),
      note: describePayment(payment),
    })),
    ...loans.map(({ id, user_id, miqdor, sabab }) => ({
      id,
      title: `${names.get(user_id) || 'Xodim'} — qarz (Direktor)`,
      amount: toAmount(miqdor),
      note: sabab,
    })),
  ]
}

// Debts of customers -----------------------------------------------------------------------------------------------------

const PAYMENT_METHOD_LABELS: ReadonlyMap<string, string> = new Map([
  ['naxt', 'Naqd'],
  ['humo', 'Humo'],
  ['uzkard', 'Uzcard'],
  ['uzcard', 'Uzcard'],
  ['click', 'Click'],
  ['payme', 'Payme'],
  ['karta', 'Karta'],
  ['bank', 'Bank'],
])
const paymentMethodLabel = (method: string | null) => PAYMENT_METHOD_LABELS.get(method ?? '') ?? (method || '—')

type ClientRecords = {
  payments: readonly {
    id: string
    amount: number
    payment_method: string | null
    paid_by: string | null
    received_by_employee_id: string | null
    created_at: string
    client_debts: { client_name: string } | null
  }[]
  debts: readonly {
    id: string
    client_name: string
    amount: number
    employee_id: string | null
    created_by_employee_id: string | null
    created_at: string
  }[]
}

export type ClientMove = { id: string; client: string; amount: number; by: string; time: string; method?: string }

export function readClientMoves({ payments, debts }: ClientRecords, names: NamesById): { payments: ClientMove[]; issued: ClientMove[] } {
  const nameOf = (id: string | null) => names.get(id ?? '') || '—'
  return {
    payments: payments.map((payment) => ({
      id: payment.id,
      client: payment.client_debts?.client_name || 'Mijoz',
      amount: toAmount(payment.amount),
      method: paymentMethodLabel(payment.payment_method),
      by: nameOf(payment.received_by_employee_id || payment.paid_by),
      time: tashkentTime(payment.created_at),
    })),
    issued: debts.map((debt) => ({
      id: debt.id,
      client: debt.client_name || 'Mijoz',
      amount: toAmount(debt.amount),
      by: nameOf(debt.created_by_employee_id || debt.employee_id),
      time: tashkentTime(debt.created_at),
    })),
  }
}

const describeClientMove = ({ id, client, amount, method, by, time }: ClientMove): ReportItem => ({
  id,
  title: client,
  amount,
  note: [method, by, time].filter(Boolean).join(', '),
})

// Takings and profit -----------------------------------------------------------------------------------------------------

/** A branch has one sale a day, but nothing depends on it here. */
export const sumOfColumn = (sales: readonly SaleValues[], column: SaleColumn): number => sumMoney(sales.map((sale) => sale[column]))

/** The takings by channel. The off-book cash is none of them. */
export const listTakings = (sales: readonly SaleValues[]) =>
  SALE_FIELDS.filter(({ column }) => column !== 'qora_kassa').map(({ column, reportLabel }) => ({
    label: reportLabel,
    amount: sumOfColumn(sales, column),
  }))

/** By the markup rule, less what the day's business really cost. */
export function profitOfDay(netSales: number, ustama: number, expenses: ReportDetails['expenses'] = []) {
  const realExpense = sumMoney(expenses.filter(({ turi }) => isRealExpense(turi)).map(({ miqdor }) => miqdor))
  return ustamaProfit(netSales, ustama, realExpense)
}

// The report to print ----------------------------------------------------------------------------------------------------

export type ReportRecords = {
  sales: readonly SaleValues[]
  ledger: readonly CashLedgerEntry[]
  handOver: HandOverOfDay
  details: ReportDetails
  external: readonly ExternalPayment[]
  directorLoans: readonly DirectorLoan[]
  clientDebts: ClientRecords
}

export function buildDailyReport(branchName: string, date: DayKey, records: ReportRecords, names: NamesById) {
  const { sales, details } = records
  const cash = readCashDay(records.ledger)
  const clientMoves = readClientMoves(records.clientDebts, names)
  return {
    branchName,
    date,
    takings: listTakings(sales),
    secondCashSales: sumOfColumn(sales, 'uyga_pul'),
    surplus: sumOfColumn(sales, 'ortiqcha_summa'),
    otherInflow: cash.otherInflow,
    outflow: cash.outflow,
    totalIn: salesMoneyTotal(sales),
    totalOut: cash.totalOut,
    spendOut: cash.spendOut,
    qoraKassa: cash.qoraKassaOut || sumOfColumn(sales, 'qora_kassa'),
    clientDebts: cash.clientDebtOut,
    employeeLoans: cash.employeeLoanOut,
    employeeLoanItems: loanIssuesFromLedger(cash.movements, details.loans, names, date),
    expenseItems: receiptOutflowItems('expense', cash.movements, details),
    supplierItems: receiptOutflowItems('supplier_payment', cash.movements, details),
    externalItems: listExternalItems(records.external, records.directorLoans, names),
    clientPaymentItems: clientMoves.payments.map(describeClientMove),
    clientIssuedItems: clientMoves.issued.map(describeClientMove),
    remaining: cash.cashRemaining,
    statusLabel: statusOfDay(records)?.label,
  }
}
