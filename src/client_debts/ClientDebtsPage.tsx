import { useQuery } from '@tanstack/react-query'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { BrandLoader } from '#/core/ui/BrandLoader'
import { Loaded } from '#/core/ui/Loaded'
import { CreditBook } from './clientDebtsPage/CreditBook'
import { debtsQuery } from './clientDebtsPage/creditBookQueries'

/** Who took medicines on credit, and who has paid. */
export function ClientDebtsPage() {
  useRealtimeTable('client_debts', [])
  useRealtimeTable('client_debt_payments', [])
  const debts = useQuery(debtsQuery)
  return (
    <Loaded query={debts} waiting={<BrandLoader size={64} className="py-20" />} failedTitle="Qarz daftari yuklanmadi">
      {(loaded) => <CreditBook debts={loaded} />}
    </Loaded>
  )
}
