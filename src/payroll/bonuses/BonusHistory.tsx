import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { Coins, Gift, Trash2, Users } from 'lucide-react'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { useStaffNames } from '#/core/query/referenceData'
import { dayBounds } from '#/core/tashkent'
import { Badge } from '#/core/ui/Badge'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Select } from '#/core/ui/form/Select'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { currentMonth, monthRange, type YearMonth } from '#/core/ui/yearMonth'
import { DeleteBonusDialog } from './DeleteBonusDialog'

/** The bonuses that were written down in a month, the newest first. */
const bonusHistoryQuery = (branchId: string | null, month: YearMonth) =>
  queryOptions({
    queryKey: queryKeys.salary('bonuses', branchId, month),
    queryFn: () => {
      const { from, to } = monthRange(month)
      const bounds = dayBounds(from, to)
      return fetchAllPages((first, last) => {
        const bonuses = backendClient.from('employee_bonuses').select('id, user_id, amount, note, created_at, branch_id, client_event_id')
        const ofMonth = bonuses.gte('created_at', bounds.from).lte('created_at', bounds.to)
        const shown = branchId ? ofMonth.eq('branch_id', branchId) : ofMonth
        return shown.order('created_at', { ascending: false }).order('id').range(first, last)
      })
    },
    staleTime: 0,
  })

type GivenBonus = Awaited<ReturnType<NonNullable<ReturnType<typeof bonusHistoryQuery>['queryFn']>>>[number]

/** `branchFilter`: none for all branches. The director takes back what was given by mistake. */
export function BonusHistory({ branchFilter, isDirector }: { branchFilter: string | null; isDirector: boolean }) {
  const client = useQueryClient()
  const [deleted, setDeleted] = useState<GivenBonus>()
  const [month, setMonth] = useState(() => currentMonth())
  const bonuses = useQuery(bonusHistoryQuery(branchFilter, month))
  const names = useStaffNames()
  const nameOf = ({ user_id }: GivenBonus) => names.get(user_id) || '—'
  const monthName = MONTH_NAMES[month.month]
  const years = [month.year - 1, month.year, month.year + 1].map((year) => ({ value: String(year), label: String(year) }))

  return (
    <div className="grid gap-3">
      <div className="tiles">
        <ListChoice
          aria-label="Oy"
          value={String(month.month)}
          onChange={(value) => setMonth({ ...month, month: Number(value) })}
          options={MONTH_NAMES.map((label, value) => ({ value: String(value), label }))}
        />
        <Select
          aria-label="Yil"
          value={String(month.year)}
          onChange={(value) => setMonth({ ...month, year: Number(value) })}
          options={years}
        />
      </div>
      {bonuses.data && (
        <div className="tiles">
          <StatCard isMain title="Oylik bonuslar" value={fmtSom(sumMoney(bonuses.data.map(({ amount }) => amount)))} icon={Coins} />
          <StatCard title="Bonuslar soni" value={`${bonuses.data.length} ta`} icon={Gift} />
          <StatCard title="Xodimlar" value={`${new Set(bonuses.data.map((bonus) => bonus.user_id)).size} ta`} icon={Users} />
        </div>
      )}
      <Records
        title={`${monthName} ${month.year} — Bonuslar`}
        query={bonuses}
        failedTitle="Bonuslar yuklanmadi"
        empty="Bu oyda bonus berilmagan"
        columns={[
          { label: 'Xodim', value: nameOf },
          { label: 'Summa', value: ({ amount }) => <Badge tone="success">+{fmtSom(amount)}</Badge>, amount: true },
          { label: 'Izoh', value: ({ note }) => note || '—' },
          { label: 'Sana', value: ({ created_at }) => formatDateTime(created_at) },
        ]}
        actions={(bonus) =>
          isDirector && bonus.client_event_id
            ? [{ label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setDeleted(bonus) }]
            : []
        }
      />
      {deleted && (
        <DeleteBonusDialog
          bonus={deleted}
          name={nameOf(deleted)}
          onClose={() => setDeleted(undefined)}
          onDeleted={() => void refreshHeads(client, 'salary', 'expenses')}
        />
      )}
    </div>
  )
}
