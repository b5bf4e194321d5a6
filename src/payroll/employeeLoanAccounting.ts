import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import type { NamesById } from '#/core/query/referenceData'
import type { CashLedgerEntry } from '#/sales/secondCash'
import { shiftDateOf } from '#/sales/smena'

// Money lent to an employee comes back. Where it was written down as an expense, no sum of expenses may count it.

const LOAN_EXPENSE_TYPES: readonly string[] = ['Xodimga pul berildi', 'Qarz', 'Loan', 'employee_loan']

/** The same test for a read of `expenses`, as its `or` condition: every sum of expenses needs it. */
export const NON_LOAN_EXPENSE_FILTER =
  'turi.is.null,and(turi.not.ilike.Xodim qarz%,turi.not.in.("Xodimga pul berildi","Qarz","Loan","employee_loan"))'

export function isEmployeeLoanExpenseType(type: string | null | undefined): boolean {
  const text = (type ?? '').trim()
  return /^Xodim qarz/i.test(text) || LOAN_EXPENSE_TYPES.includes(text)
}

type LoanRow = Pick<Database['public']['Tables']['employee_loans']['Row'], 'id' | 'user_id' | 'sabab' | 'created_at' | 'smena_sana'>
type LedgerRow = Pick<CashLedgerEntry, 'id' | 'category' | 'direction' | 'amount' | 'note' | 'ref_id' | 'reversed_at' | 'reversal_of_id'>

export type LoanIssueLine = { id: string; title: string; amount: number; note: string | null }

/** The loans that a branch's second cash has paid out; with a shift day only those that belong to it. */
export function loanIssuesFromLedger(
  rows: readonly LedgerRow[],
  loans: readonly LoanRow[],
  names: NamesById,
  shiftDay?: DayKey,
): LoanIssueLine[] {
  const loansById = new Map(loans.map((loan) => [loan.id, loan]))
  return rows
    .filter((row) => row.category === 'employee_loan_issued' && row.direction === 'out' && !row.reversed_at && !row.reversal_of_id)
    .map((row) => ({ row, loan: loansById.get(row.ref_id ?? '') }))
    .filter(({ loan }) => !shiftDay || !loan || shiftDateOf(loan) === shiftDay)
    .map(({ row, loan }) => ({
      id: row.id,
      title: (loan ? names.get(loan.user_id) : row.note) || 'Xodim',
      amount: toAmount(row.amount),
      note: loan?.sabab ?? null,
    }))
}
