import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { queryKeys } from '#/core/query/queryKeys'
import { Badge } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { Records } from '#/core/ui/Records'
import { shiftDateOf } from '#/sales/smena'
import { activeStaffQuery } from '../staffQueries'
import { LoanSourceBadge } from './LoanSourceBadge'

/** The loans of today's staff, wherever they worked when they borrowed: the open ones first, the newest of each first. */
const branchLoansQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.managerDebts('of-staff', branchId),
    queryFn: async ({ client }) => {
      const staff = await client.fetchQuery({ ...activeStaffQuery(branchId), staleTime: 0 })
      if (staff.length === 0) return []
      const names = new Map(staff.map(({ user_id, ism }) => [user_id, ism]))
      const loans = await fetchAllPages((from, to) => readLoans([...names.keys()]).range(from, to))
      const named = loans.map((loan) => ({ ...loan, ism: names.get(loan.user_id) || "Noma'lum" }))
      return [...named.filter(isActive), ...named.filter((loan) => !isActive(loan))]
    },
    staleTime: 0,
  })

const readLoans = (userIds: string[]) =>
  backendClient
    .from('employee_loans')
    .select('*')
    .in('user_id', userIds)
    .eq('is_deleted', false)
    .order('created_at', { ascending: false })
    .order('id')

const isActive = ({ status }: { status: string }) => status === 'active'

/** Who owes how much. `branchFilter`: none for all branches. */
export function LoansTable({ branchFilter }: { branchFilter: string | null }) {
  const loans = useQuery(branchLoansQuery(branchFilter))
  const owed = sumMoney((loans.data ?? []).filter(isActive).map(({ qoldiq }) => qoldiq))
  return (
    <Records
      title="Xodimlar qarzlari"
      end={owed > 0 && <Badge tone="destructive">Jami faol: {fmtSom(owed)}</Badge>}
      query={loans}
      failedTitle="Qarzlar yuklanmadi"
      empty="Qarzlar yo'q"
      columns={[
        {
          label: 'Xodim',
          value: (loan) => (
            <span className="flex flex-wrap items-center gap-2">
              {loan.ism} <LoanSourceBadge loan={loan} />
            </span>
          ),
        },
        { label: 'Jami qarz', value: ({ miqdor }) => fmtSom(miqdor), amount: true },
        {
          label: 'Qoldiq',
          value: (loan) => <span className={classes(loan.qoldiq > 0 && 'text-destructive')}>{fmtSom(loan.qoldiq)}</span>,
          amount: true,
          strong: true,
        },
        { label: 'Sabab', value: ({ sabab }) => <span className="block max-w-60 truncate">{sabab || '—'}</span>, only: 'table' },
        { label: 'Sana', value: (loan) => formatDateDmy(shiftDateOf(loan)) },
        { label: 'Holat', value: (loan) => <LoanState isOpen={isActive(loan)} />, only: 'table' },
        { label: 'Holat', value: ({ qoldiq }) => <LoanState isOpen={qoldiq > 0} />, only: 'cards' },
        { label: 'Sabab', value: ({ sabab }) => sabab && <span className="whitespace-pre-line">{sabab}</span>, only: 'cards' },
      ]}
    />
  )
}

function LoanState({ isOpen }: { isOpen: boolean }) {
  return isOpen ? <Badge tone="destructive">Faol</Badge> : <Badge>To'langan</Badge>
}
