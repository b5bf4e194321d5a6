import { Award, Crown, type LucideIcon, Medal } from 'lucide-react'
import { Card } from '#/core/ui/Card'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { EmptyState } from '#/core/ui/EmptyState'
import { ListRow } from '#/core/ui/ListRow'
import { formatBonus } from '../bonusFigures'
import type { RankedSeller } from './rankSellers'
import { useSellers } from './useSellers'

const MARKS: { icon: LucideIcon; ink: string }[] = [
  { icon: Crown, ink: 'text-gold' },
  { icon: Medal, ink: 'text-edge' },
  { icon: Award, ink: 'text-warning' },
]

/** Who has earned how much, in the order given. */
export function MotivationLeaderboard({ rows, title = '🏆 Top Xodimlar' }: { rows: readonly RankedSeller[]; title?: string }) {
  const sellerOf = useSellers()
  if (rows.length === 0) {
    return (
      <Card>
        <EmptyState title="Hali sotuvlar yo'q" icon={Award} />
      </Card>
    )
  }
  return (
    <Card className="p-0 pb-1">
      <h2 className="border-b px-4 py-3">{title}</h2>
      <ol>
        {rows.map(({ employee_id, units, bonus }, index) => {
          const { name, avatarUrl } = sellerOf(employee_id)
          return (
            <li key={employee_id} className="border-t first:border-t-0">
              <ListRow
                start={
                  <span className="flex items-center gap-2">
                    <PlaceMark place={index + 1} />
                    <EmployeeAvatar name={name} avatarUrl={avatarUrl} initials={[...name].slice(0, 2).join('').toUpperCase()} />
                  </span>
                }
                title={name}
                detail={`${formatBonus(units)} dona sotildi`}
                end={
                  <>
                    <span className="amount block text-gold-ink">{formatBonus(bonus)}</span>
                    <span className="block font-normal text-ink-3 text-xs">so'm</span>
                  </>
                }
              />
            </li>
          )
        })}
      </ol>
    </Card>
  )
}

function PlaceMark({ place }: { place: number }) {
  const mark = MARKS[place - 1]
  return (
    <span className="grid w-7 shrink-0 place-items-center font-semibold text-ink-3 text-sm">
      {mark ? <mark.icon role="img" aria-label={`#${place}`} className={mark.ink} /> : `#${place}`}
    </span>
  )
}
