import { toAmount } from '#/core/money'
import type { ClientDebt, ClientDebtPayment } from '../clientDebts'
import type { DebtExportRow, PaymentExportRow } from '../control/exportClientDebts'

type Names = { employeeName: (userId: string | null) => string; branchName: (branchId: string | null) => string }

export const debtExportRows = (debts: readonly ClientDebt[], { employeeName, branchName }: Names): DebtExportRow[] =>
  debts.map((debt) => ({
    client_name: debt.client_name,
    phone: debt.phone,
    branch_name: branchName(debt.branch_id),
    employee_name: employeeName(debt.employee_id),
    created_by_name: employeeName(debt.created_by_employee_id || debt.employee_id),
    debt_date: debt.debt_date || debt.created_at.slice(0, 10),
    due_date: debt.due_date,
    amount: toAmount(debt.amount),
    paid_amount: toAmount(debt.paid_amount),
    remaining_amount: toAmount(debt.remaining_amount),
    status: debt.status,
    notes: debt.notes,
    last_payment_at: debt.last_payment_at,
  }))

/** The repayments of these debts. */
export function paymentExportRows(
  payments: readonly ClientDebtPayment[],
  debts: readonly ClientDebt[],
  { employeeName, branchName }: Names,
): PaymentExportRow[] {
  const byId = new Map(debts.map((debt) => [debt.id, debt]))
  return payments.flatMap((payment) => {
    const debt = byId.get(payment.debt_id)
    if (!debt) return []
    return {
      client_name: debt.client_name,
      amount: toAmount(payment.amount),
      payment_method: payment.payment_method || 'naxt',
      received_by: employeeName(payment.received_by_employee_id || payment.paid_by),
      responsible_employee: employeeName(debt.employee_id),
      branch_name: branchName(debt.branch_id),
      created_at: payment.created_at,
      note: payment.note,
    }
  })
}
