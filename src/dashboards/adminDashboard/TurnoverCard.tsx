import { TrendingDown, TrendingUp } from 'lucide-react'
import { Badge } from '#/core/ui/Badge'
import { Figure } from '#/core/ui/Figure'
import { HeroCard } from '#/core/ui/HeroCard'
import { Segmented } from '#/core/ui/Segmented'
import { Skeleton } from '#/core/ui/Skeleton'
import { OVERVIEW_PERIODS, type OverviewPeriod, turnoverChange } from '../directorOverview'
import { AnimatedSom } from './AnimatedSom'

const COMPARED_WITH = { month: "o'tgan oyning shu sanasiga nisbatan", year: "o'tgan yilning shu sanasiga nisbatan", all: '' }

type TurnoverCardProps = {
  value?: number
  prev?: number
  /** The chosen period; while it loads, `periodLabel` still names that of the figures. */
  period: OverviewPeriod
  onPeriodChange: (period: OverviewPeriod) => void
  periodLabel?: string
  loading: boolean
  /** Given when the turnover, or what it is compared with, could not be read. */
  onRetry?: () => void
}

/** The one figure that the home is about. Each line keeps its room, whatever it says. */
export function TurnoverCard({ value, prev, period, onPeriodChange, periodLabel, loading, onRetry }: TurnoverCardProps) {
  const change = value === undefined || loading ? undefined : turnoverChange(value, prev)
  const isDown = change !== undefined && change < 0
  const Arrow = isDown ? TrendingDown : TrendingUp
  return (
    <HeroCard className="px-5 py-4">
      <div className="flex min-h-6.5 flex-wrap items-center justify-between gap-x-3 text-sm">
        <span>
          Jami savdo aylanmasi
          {periodLabel && ` · ${periodLabel}`}
        </span>
        {change !== undefined && (
          <Badge className={isDown ? 'tone-destructive' : 'bg-white/15 text-white'}>
            <Arrow aria-label={isDown ? 'Kamaydi' : "O'sdi"} />
            {Math.abs(change).toFixed(1)}%
          </Badge>
        )}
      </div>
      {value !== undefined ? (
        <AnimatedSom value={value} size="hero" />
      ) : loading ? (
        <Skeleton className="my-1 h-[34px] w-3/4 bg-white/15" />
      ) : (
        <Figure value="—" size="hero" />
      )}
      <p className="text-xs">Qora kassa bilan, ortiqcha summasiz</p>
      <div className="min-h-4 text-xs">
        {onRetry ? (
          <>
            {value !== undefined && 'Taqqoslash yuklanmadi · '}
            <button type="button" onClick={onRetry} className="relative font-semibold underline after:absolute after:-inset-3.5">
              Qayta urinish
            </button>
          </>
        ) : (
          change !== undefined && COMPARED_WITH[period]
        )}
      </div>
      <Segmented label="Davr" value={period} onChange={onPeriodChange} options={OVERVIEW_PERIODS} className="mt-2.5" />
    </HeroCard>
  )
}
