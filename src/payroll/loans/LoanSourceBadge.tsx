import { Badge } from '#/core/ui/Badge'

/** Whose money was lent: that of a branch's second cash, or the director's own. */
export type LoanSource = 'branch' | 'director'

export const DEFAULT_LOAN_SOURCE: LoanSource = 'branch'

export const LOAN_SOURCES = [
  { value: 'branch', label: 'Filial kassasi', detail: 'Filial kassasi: pul ikkinchi kassadan chiqadi' },
  { value: 'director', label: 'Direktordan', detail: "Direktordan: kassaga ta'sir qilmaydi" },
] as const satisfies readonly { value: LoanSource; label: string; detail: string }[]

export const loanSourceFields = (source: LoanSource, fundingBranchId: string) => ({ source, funding_branch_id: fundingBranchId })

export function employeeBranchOf(employees: readonly { user_id: string | null; branch_id: string | null }[], userId: string): string {
  return employees.find((employee) => employee.user_id === userId)?.branch_id ?? ''
}

type LentLoan = { source: string | null; debt_source: string | null }

/** An opening debt and a shortage took no money from anybody. */
export const LoanSourceBadge = ({ loan: { source, debt_source } }: { loan: LentLoan }) =>
  !debt_source && <Badge>{source === 'director' ? 'Direktordan' : 'Filial kassasi'}</Badge>
