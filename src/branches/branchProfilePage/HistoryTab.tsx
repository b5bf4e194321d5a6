import { useQuery } from '@tanstack/react-query'
import { ArrowLeftRight, Bell, type LucideIcon, PackageMinus, TrendingUp, UserCog } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRow, ListRowSkeletons, Tile } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { branchEventsQuery } from './profileQueries'

const SIGNS: ReadonlyMap<string, LucideIcon> = new Map([
  ['transfer', ArrowLeftRight],
  ['large_sale', TrendingUp],
  ['expired', PackageMinus],
  ['manager_change', UserCog],
])

export function HistoryTab({ branchId }: { branchId: string }) {
  const events = useQuery(branchEventsQuery(branchId))
  useRealtimeTable('branch_events', [branchEventsQuery(branchId).queryKey])
  return (
    <Card className="py-1">
      <Loaded query={events} waiting={<ListRowSkeletons />}>
        {(rows) =>
          rows.length === 0 ? (
            <EmptyState title="Hodisalar yo'q" />
          ) : (
            rows.map(({ id, event_type, title, created_at }) => {
              const Sign = SIGNS.get(event_type) ?? Bell
              const sign = (
                <Tile className="tone-primary">
                  <Sign />
                </Tile>
              )
              return <ListRow key={id} start={sign} title={title} detail={formatDateTime(created_at)} />
            })
          )
        }
      </Loaded>
    </Card>
  )
}
