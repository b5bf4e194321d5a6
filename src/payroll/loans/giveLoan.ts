import { queryOptions } from '@tanstack/react-query'
import { writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import type { Attempt, Earlier } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys } from '#/core/query/queryKeys'
import type { ProfileLite } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { parseSourceBranch } from '#/sales/sourceBranch'
import { loanSourceFields } from './LoanSourceBadge'
import { storeLoan } from './storeLoan'

export type LoanEntry = {
  userId: string
  amount: number
  reason: string
  /** None when the user has chosen none: it is today then, and the entry stays the same when it is tried again after midnight. */
  day: DayKey | null
  /** Of `SourceBranchSelect`. */
  source: string
}

export type Employee = Pick<ProfileLite, 'user_id' | 'ism' | 'branch_id'>
export type OpenLoans = readonly { id: string; qoldiq: number }[]
export type Lender = { id: string | undefined; role: string | undefined; branchId: string | null }
/** With `earlier`, an attempt had arrived before: `loan` says what stands. */
type Result = { ok: true; loan: string; message: string; earlier?: Earlier } | { ok: false; error: string }

/** What an employee owes already. */
export const openLoansQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.managerDebts('open-loans', userId),
    queryFn: async () => {
      const loans = backendClient.from('employee_loans').select('id, qoldiq')
      const { data } = await loans.eq('user_id', userId).eq('status', 'active').eq('is_deleted', false).throwOnError()
      return data
    },
    staleTime: 0,
    retry: false,
  })

/** The branch that pays, or whose employee the director pays. */
export function fundingBranchOf(source: string, employeeBranchId: string | null, lender: Lender): string | null {
  const chosen = parseSourceBranch(source)
  return chosen.source === 'branch' ? chosen.branchId : employeeBranchId || lender.branchId
}

/** The first mistake of an entry, or ''. */
export function findLoanMistake(entry: LoanEntry, employee: Employee | undefined, lender: Lender): string {
  const { source, branchId } = parseSourceBranch(entry.source)
  if (!employee) return 'Xodimni tanlang'
  if (entry.amount <= 0) return "Miqdor 0 dan katta bo'lishi kerak"
  if (source === 'branch' && !branchId) return 'Filialni tanlang yoki "Direktordan"ni tanlang'
  if (source === 'branch' && !isDirector(lender.role) && branchId !== lender.branchId) {
    return "Faqat o'z filialingiz uchun qarz bera olasiz"
  }
  if (!employee.branch_id || !fundingBranchOf(entry.source, employee.branch_id, lender)) return 'Filial topilmadi'
  return lender.id ? '' : 'Foydalanuvchi topilmadi'
}

async function readBorrower(userId: string): Promise<[name: string | undefined, openLoans: OpenLoans]> {
  const { data } = await backendClient.from('profiles').select('ism').eq('user_id', userId).maybeSingle().throwOnError()
  return [data?.ism, await queryClient.fetchQuery(openLoansQuery(userId))]
}

/** Lends the money and notes it in the journal. */
export async function giveLoan(
  entry: LoanEntry,
  { employee, openLoans, lender }: { employee?: Employee; openLoans: OpenLoans; lender: Lender },
  { id, isRepeated }: Attempt,
): Promise<Result> {
  const mistake = findLoanMistake(entry, employee, lender)
  const funding = fundingBranchOf(entry.source, employee?.branch_id ?? null, lender)
  if (mistake || !employee || !funding) return { ok: false, error: mistake }

  const { userId } = entry
  const reason = entry.reason || null
  const loan = {
    user_id: userId,
    branch_id: employee.branch_id,
    ...loanSourceFields(parseSourceBranch(entry.source).source, funding),
    miqdor: entry.amount,
    qoldiq: entry.amount,
    sabab: reason,
    note: reason,
    created_at: new Date(`${entry.day ?? todayYmd()}T12:00:00+05:00`).toISOString(),
    created_by: lender.id,
  }
  try {
    const stored = await storeLoan(loan, id, isRepeated)
    const { user_id, amount, description, earlier } = stored
    // What had arrived may have gone to somebody else, who was chosen before.
    const [ism, owed] = user_id === userId ? [employee.ism, openLoans] : await readBorrower(user_id)
    const name = ism || 'Xodim'
    // One that had arrived without an answer stands among them by now.
    const before = sumMoney(owed.filter((open) => open.id !== id).map(({ qoldiq }) => qoldiq))
    await writeAudit({
      action: 'LOAN_CREATED',
      table_name: 'employee_loans',
      details: { employee_name: name, amount, reason: stored.reason, previous_balance: before, new_balance: sumMoney([before, amount]) },
    })
    const message = `${name}ga ${formatUz(amount)} so'm qarz berildi. ${description}`
    return { ok: true, loan: `${name}, ${formatUz(amount)} so'm`, message, earlier }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik yuz berdi') }
  }
}
