import { useQuery } from '@tanstack/react-query'
import { BookOpen, ClockAlert, Users } from 'lucide-react'
import { Loaded } from '#/core/ui/Loaded'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { showSom } from './hiddenSums'
import { clientDebtFigures } from './ownFigures'
import { ownClientDebtsQuery } from './ownQueries'
import { SectionTitle } from './SectionTitle'

/** What clients owe for whom he answers. */
export function OwnClientDebts({ userId, hidden }: { userId: string; hidden: boolean }) {
  const debts = useQuery(ownClientDebtsQuery(userId))
  return (
    <section className="grid gap-3">
      <SectionTitle icon={BookOpen} tone="primary">
        Qarz daftarim
      </SectionTitle>
      <Loaded query={debts} waiting={<TileSkeletons count={3} className="tiles md:tiles-3" />}>
        {(rows) => {
          const { open, overdue, clients } = clientDebtFigures(rows)
          return (
            <div className="tiles md:tiles-3">
              <StatCard title="Barcha qarzlar miqdori" icon={BookOpen} value={showSom(open.remaining, hidden)}>
                <span className="text-ink-3 text-sm">{open.count} ta faol qarz</span>
              </StatCard>
              <StatCard title="Muddati o'tgan" icon={ClockAlert} color="destructive" value={`${overdue.count} ta`}>
                <span className="text-ink-3 text-sm">{showSom(overdue.remaining, hidden)}</span>
              </StatCard>
              <StatCard title="Mijozlarim" icon={Users} value={`${clients} ta`} />
            </div>
          )
        }}
      </Loaded>
    </section>
  )
}
