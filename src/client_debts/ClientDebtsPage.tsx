import { useQuery } from '@tanstack/react-query'
import { eitherRead } from '#/core/query/joinReads'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { CreditBook } from './clientDebtsPage/CreditBook'
import { debtsQuery, openDebtsQuery } from './clientDebtsPage/creditBookQueries'

/** Who took medicines on credit, and who has paid. */
export function ClientDebtsPage() {
  useRealtimeTable('client_debts', [])
  useRealtimeTable('client_debt_payments', [])
  useRealtimeTable('client_credit_limits', [])
  useRealtimeTable('profiles', []) // the limits of the staff
  const debts = useQuery(debtsQuery)
  const openDebts = eitherRead(useQuery(openDebtsQuery), debts)
  const waiting = (
    <div className="grid gap-3">
      <PageHeader title="Qarz daftari" detail="..." />
      <FiguresSkeleton />
    </div>
  )
  return (
    <Loaded query={openDebts} waiting={waiting} failedTitle="Qarz daftari yuklanmadi">
      {(owed) => <CreditBook owed={owed} debts={debts} />}
    </Loaded>
  )
}
