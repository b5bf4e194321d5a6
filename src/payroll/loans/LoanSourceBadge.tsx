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

/** Nobody was handed money for a shortage that he owes, or for what he owed before these books began. */
export function LoanSourceBadge({ loan }: { loan: { source: string | null; debt_source: string | null } }) {
  if (loan.debt_source) return loan.debt_source === 'kamomad' && <Badge>Kamomad</Badge>
  return <Badge>{loan.source === 'director' ? 'Direktordan' : 'Filial kassasi'}</Badge>
}
