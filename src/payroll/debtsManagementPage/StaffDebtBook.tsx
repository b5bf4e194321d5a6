import { useQueryClient } from '@tanstack/react-query'
import { CircleCheck, HandCoins, Plus, ReceiptText, Wallet } from 'lucide-react'
import { useMemo, useState } from 'react'
import { type ProfileLite, useBranches, useBranchNames } from '#/core/query/referenceData'
import { invalidateKeys } from '#/core/query/tableKeys'
import { isDirector, isRole, ROLE_LABELS } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { StatCard } from '#/core/ui/StatCard'
import { useToday } from '#/core/useToday'
import { DebtExportMenu } from '../loans/DebtExportMenu'
import { type DebtPeriod, listDebtEvents, sumLoans } from '../loans/debtHistory'
import { LoanDialog } from '../loans/LoanDialog'
import { usePayeeNames } from '../staffQueries'
import { DebtAnalysis } from './DebtAnalysis'
import { DebtFilterBar, PERIODS } from './DebtFilterBar'
import { DeleteEmployeeLoanDialog } from './DeleteEmployeeLoanDialog'
import { DeleteRepaymentDialog } from './DeleteRepaymentDialog'
import { type StaffLoan, type StaffRepayment, staffLoansQuery, staffRepaymentsQuery } from './debtQueries'
import { EmployeeDebtList } from './EmployeeDebtList'
import { type EmployeeDebtGroup, filterLoans, findRepayTarget, groupEmployeeDebts, NO_FILTERS, type RepayTarget } from './employeeDebts'
import { RepayEmployeeDebtDialog } from './RepayEmployeeDebtDialog'

type StaffDebtBookProps = { loans: StaffLoan[]; repayments: StaffRepayment[]; profiles: ProfileLite[] }

/** What stands below the title once everything has been read. */
export function StaffDebtBook({ loans, repayments, profiles }: StaffDebtBookProps) {
  const { profile } = useAuth()
  const isDirektor = isDirector(profile?.role)
  const today = useToday()
  const cache = useQueryClient()
  const { data: branches = [] } = useBranches()
  const branchNames = useBranchNames()

  const [filters, setFilters] = useState(NO_FILTERS)
  const [period, setPeriod] = useState<DebtPeriod>('all')
  const [repaying, setRepaying] = useState<RepayTarget>()
  const [deleting, setDeleting] = useState<StaffLoan>()
  const [takenBack, setTakenBack] = useState<StaffRepayment>()
  const [lending, setLending] = useState<{ userId: string | null }>()

  // Thousands of lines are put in order when they change, and not at every letter of the search.
  const people = useMemo(() => new Map(profiles.map((person) => [person.user_id ?? '', person])), [profiles])
  const events = useMemo(() => listDebtEvents(loans, repayments), [loans, repayments])
  const found = useMemo(() => filterLoans(loans, filters, people), [loans, filters, people])
  const groups = useMemo(() => groupEmployeeDebts(found, events, period, today), [found, events, period, today])
  const sums = sumLoans(found)

  const nameOf = (userId: string) => people.get(userId)?.ism || '—'
  const payees = usePayeeNames(groups.map(({ userId }) => ({ user_id: userId, ism: nameOf(userId) })))
  const payeeOf = (userId: string) => payees.get(userId) ?? nameOf(userId)
  const branchOf = ({ userId }: EmployeeDebtGroup) => branchNames.get(people.get(userId)?.branch_id ?? '') || '—'
  function roleOf({ userId }: EmployeeDebtGroup): string {
    const role = people.get(userId)?.role
    return isRole(role) ? ROLE_LABELS[role] : role || '—'
  }
  // While the dialog is open, somebody else may take a repayment.
  const paidGroup = groups.find((group) => group.userId === repaying?.userId)
  const refresh = () => invalidateKeys(cache, [staffLoansQuery.queryKey, staffRepaymentsQuery.queryKey])

  const listExportRows = () =>
    groups.map((group) => ({
      employee: nameOf(group.userId),
      branch: branchOf(group),
      role: roleOf(group),
      totalDebt: group.total,
      paid: group.paid,
      remaining: group.remaining,
      events: group.timeline.map(({ date, type, amount, note }) => ({ date, type, amount, note })),
    }))

  return (
    <>
      <div className="flex flex-wrap gap-2 *:flex-1 md:*:flex-none">
        <Button onClick={() => setLending({ userId: null })}>
          <Plus aria-hidden /> Qarz berish
        </Button>
        <DebtExportMenu listRows={listExportRows} period={PERIODS.find(({ value }) => value === period)?.exported ?? ''} />
      </div>
      <div className="tiles md:tiles-4">
        <StatCard title="Jami qarz" value={sums.total} icon={HandCoins} />
        <StatCard title="To'langan" value={sums.paid} icon={CircleCheck} color="success" />
        <StatCard title="Qoldiq" value={sums.remaining} icon={Wallet} color="warning" className="text-warning" />
        <StatCard title="Faol yozuvlar" value={found.length} icon={ReceiptText} />
      </div>
      <DebtFilterBar
        filters={filters}
        onChange={(changes) => setFilters((current) => ({ ...current, ...changes }))}
        period={period}
        onPeriodChange={setPeriod}
        profiles={profiles}
        branches={isDirektor ? branches : undefined}
      />
      {isDirektor && <DebtAnalysis groups={groups} nameOf={nameOf} />}
      <EmployeeDebtList
        groups={groups}
        describe={(group) => ({
          name: payeeOf(group.userId),
          detail: isDirektor ? `${branchOf(group)} · ${roleOf(group)}` : roleOf(group),
        })}
        onRepay={(group) => setRepaying(findRepayTarget(group, people))}
        onLend={(group) => setLending({ userId: group.userId })}
        onDelete={setDeleting}
        onDeleteRepayment={isDirektor ? setTakenBack : undefined}
      />
      <RepayEmployeeDebtDialog
        open={repaying !== undefined}
        onOpenChange={() => setRepaying(undefined)}
        target={repaying && (paidGroup ? findRepayTarget(paidGroup, people) : repaying)}
        nameOf={payeeOf}
        onPaid={refresh}
      />
      <LoanDialog
        open={lending !== undefined}
        branchFilter={isDirektor ? null : (profile?.branch_id ?? null)}
        initialUserId={lending?.userId ?? null}
        onClose={() => setLending(undefined)}
        onSuccess={() => {
          setLending(undefined)
          refresh()
        }}
      />
      <DeleteEmployeeLoanDialog
        open={deleting !== undefined}
        onOpenChange={() => setDeleting(undefined)}
        loan={deleting}
        loans={loans}
        nameOf={payeeOf}
        onDeleted={refresh}
      />
      {takenBack && (
        <DeleteRepaymentDialog
          repayment={takenBack}
          repayments={repayments}
          name={payeeOf(takenBack.user_id)}
          onClose={() => setTakenBack(undefined)}
          onDeleted={refresh}
        />
      )}
    </>
  )
}
