import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { formatCompactSum, formatUz } from '#/core/numberFormat'
import type { Tone } from './Badge'
import { classes } from './classes'
import { Figure } from './Figure'

type StatCardProps = {
  title: string
  /** A number stands without a unit, a text as it is: "1 905 000 so'm", "3 / 5". */
  value: number | string
  icon?: LucideIcon
  /** Below the title: the period and branch that the figure counts. */
  detail?: string
  trend?: string
  color?: Exclude<Tone, 'neutral'>
  /** Phones show `amount` in its short form until the card is tapped. */
  compact?: boolean
  amount?: number
  /** The one that matters most: it takes the whole row of its grid, in its colour. */
  isMain?: boolean
  /** One of those beside it, small and without a sign. */
  isLow?: boolean
  /** What a tap does. Without it the card shows all digits. */
  onClick?: () => void
  className?: string
  /** Below the figure, such as a `Change` or a `ProgressBar`. */
  children?: ReactNode
}

const INKS = {
  primary: 'text-primary',
  success: 'text-success',
  warning: 'text-warning',
  destructive: 'text-destructive',
  gold: 'text-gold-ink',
  violet: 'text-violet',
}

/** A key figure, two to a row. */
export function StatCard(props: StatCardProps) {
  const {
    title,
    value,
    icon: Icon,
    detail,
    trend,
    color = 'primary',
    compact = false,
    amount,
    isMain,
    isLow,
    onClick,
    className,
    children,
  } = props
  const { card, isExpanded, toggle } = useExpanded()
  const text = typeof value === 'number' ? formatUz(value) : value
  const size = isMain ? 'main' : isLow ? 'row' : 'card'
  const short = compact && !isExpanded && amount !== undefined ? `${formatCompactSum(amount)} so'm` : undefined
  return (
    <button
      ref={card}
      type="button"
      aria-expanded={onClick ? undefined : isExpanded}
      onClick={onClick ?? toggle}
      className={classes(
        'card stat-card',
        isMain && `stat-card-main tone-${color}`,
        isLow && 'stat-card-low',
        isExpanded && 'relative z-10 scale-[1.03] shadow-raised',
        className,
      )}
    >
      <span className="stat-card-title">
        {title}
        {Icon && !isLow && (
          <span aria-hidden className="stat-card-sign">
            <Icon className={INKS[color]} />
          </span>
        )}
      </span>
      {detail && <span className="stat-card-detail">{detail}</span>}
      {short && <Figure value={short} size={size} className="stat-card-figure xl:hidden" />}
      <Figure value={text} size={size} className={classes('stat-card-figure', short && 'max-xl:hidden')} />
      {trend && (
        <span className="mt-0.5 flex items-center gap-2 text-ink-2 text-sm">
          <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-success" />
          {trend}
        </span>
      )}
      {children}
      {isExpanded && (
        <span className="mt-2 block border-t pt-2 font-bold text-base">{typeof value === 'number' ? `${text} so'm` : text}</span>
      )}
    </button>
  )
}

/** A press anywhere else puts the card back. */
function useExpanded() {
  const card = useRef<HTMLButtonElement>(null)
  const [isExpanded, setIsExpanded] = useState(false)
  useEffect(() => {
    if (!isExpanded) return
    const collapse = (event: MouseEvent) => {
      if (!card.current?.contains(event.target as Node)) setIsExpanded(false)
    }
    // Only when the tap is complete: if the card shrank under the finger, the tap would miss what it was meant for.
    document.addEventListener('click', collapse)
    return () => document.removeEventListener('click', collapse)
  }, [isExpanded])
  return { card, isExpanded, toggle: () => setIsExpanded(!isExpanded) }
}
