import { useQuery } from '@tanstack/react-query'
import { CalendarDays, Gift } from 'lucide-react'
import { type DayKey, formatDateDmy, formatYmd } from '#/core/days'
import { Loaded } from '#/core/ui/Loaded'
import { Records } from '#/core/ui/Records'
import { StatCard } from '#/core/ui/StatCard'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { showSom } from './hiddenSums'
import { bonusFigures } from './ownFigures'
import { type OwnBonus, ownBonusesQuery } from './ownQueries'
import { SectionTitle } from './SectionTitle'
import { BONUSES_ANCHOR } from './sections'

const MOST_SHOWN = 20

export function OwnBonuses({ userId, today, hidden }: { userId: string; today: DayKey; hidden: boolean }) {
  const bonuses = useQuery(ownBonusesQuery(userId))
  const month = today.slice(0, 7)
  // What was read in another month says nothing of this one.
  const isOfMonth = formatYmd(new Date(bonuses.dataUpdatedAt)).startsWith(month)
  return (
    <section className="grid gap-3">
      <SectionTitle id={BONUSES_ANCHOR} icon={Gift} tone="violet">
        Mening bonuslarim
      </SectionTitle>
      <Loaded query={bonuses} waiting={<TileSkeletons count={2} />}>
        {(rows) => {
          const figures = bonusFigures(rows, month)
          return (
            <>
              <div className="tiles">
                <StatCard title="Oylik bonus" icon={CalendarDays} color="violet" value={isOfMonth ? showSom(figures.month, hidden) : '—'} />
                <StatCard title="Jami bonus" icon={Gift} color="violet" value={showSom(figures.total, hidden)} />
              </div>
              {rows.length > 0 && (
                <Records
                  title="Bonuslar tarixi"
                  rows={rows.slice(0, MOST_SHOWN)}
                  first={MOST_SHOWN}
                  card={(bonus) => <BonusLine bonus={bonus} hidden={hidden} />}
                />
              )}
            </>
          )
        }}
      </Loaded>
    </section>
  )
}

function BonusLine({ bonus, hidden }: { bonus: OwnBonus; hidden: boolean }) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-3">
      <p className="amount font-semibold text-success">+{showSom(bonus.amount, hidden)}</p>
      <p className="text-ink-3 text-sm">{formatDateDmy(new Date(bonus.created_at))}</p>
      {bonus.note && <p className="wrap-anywhere basis-full text-ink-2 text-sm">{bonus.note}</p>}
    </div>
  )
}
