import { useQuery } from '@tanstack/react-query'
import { joinReads } from '#/core/query/joinReads'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useAuth } from '#/core/session/useAuth'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { MyDebts } from './myDebtsPage/MyDebts'
import { myLoansQuery, myRepaymentsQuery } from './myDebtsPage/myDebtQueries'

/** What an employee himself owes the pharmacy. */
export function MyDebtsPage() {
  const { user } = useAuth()
  return user && <DebtsOf userId={user.id} />
}

function DebtsOf({ userId }: { userId: string }) {
  const own = { filter: `user_id=eq.${userId}` }
  const [loansQuery, repaymentsQuery] = [myLoansQuery(userId), myRepaymentsQuery(userId)]
  useRealtimeTable('employee_loans', [loansQuery.queryKey], own)
  useRealtimeTable('employee_debt_payments', [repaymentsQuery.queryKey], own)
  const debts = joinReads({ loans: useQuery(loansQuery), repayments: useQuery(repaymentsQuery) })
  return (
    <div className="grid gap-3">
      <PageHeader title="Qarzlarim" detail="Ichki xodim qarzlari" />
      <Loaded query={debts} waiting={<FiguresSkeleton hasButtons />} failedTitle="Qarzlaringiz yuklanmadi">
        {(read) => <MyDebts {...read} />}
      </Loaded>
    </div>
  )
}
