import type { LucideIcon } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { formatCompactSum, formatUz } from '#/core/numberFormat'
import type { Tone } from './Badge'
import { classes } from './classes'
import { figureStyle } from './figureStyle'
import { Tile } from './ListRow'
import { MoneyText } from './MoneyText'
import { splitUnit } from './splitUnit'

type StatCardProps = {
  title: string
  value: number | string
  icon: LucideIcon
  trend?: string
  color?: Extract<Tone, 'primary' | 'success' | 'warning' | 'destructive'>
  /** Phones show `amount` in its short form until the card is tapped. */
  compact?: boolean
  amount?: number
  className?: string
}

/** A key figure. A tap shows it in full, a press elsewhere puts it back. */
export function StatCard({ title, value, icon: Icon, trend, color = 'primary', compact = false, amount, className }: StatCardProps) {
  const card = useRef<HTMLButtonElement>(null)
  const [isExpanded, setIsExpanded] = useState(false)

  useEffect(() => {
    if (!isExpanded) return
    const collapse = (event: PointerEvent) => {
      if (!card.current?.contains(event.target as Node)) setIsExpanded(false)
    }
    document.addEventListener('pointerdown', collapse)
    return () => document.removeEventListener('pointerdown', collapse)
  }, [isExpanded])

  const text = typeof value === 'number' ? formatUz(value) : value
  const short = compact && !isExpanded && amount !== undefined ? `${formatCompactSum(amount)} so'm` : undefined
  return (
    <button
      ref={card}
      type="button"
      aria-expanded={isExpanded}
      onClick={() => setIsExpanded(!isExpanded)}
      className={classes('card flex flex-col transition-transform', isExpanded && 'relative z-10 scale-[1.03] shadow-raised', className)}
    >
      <span className="flex items-center gap-2.5">
        <Tile className={`tone-${color} size-9`}>
          <Icon />
        </Tile>
        <span className="font-medium text-ink-3 text-xs uppercase">{title}</span>
      </span>
      {short && <FigureText text={short} className="mt-2 xl:hidden" />}
      <FigureText text={text} className={classes('mt-2', short && 'max-xl:hidden')} />
      {trend && (
        <span className="mt-1 flex items-center gap-2 text-ink-2 text-sm">
          <span aria-hidden className="size-1.5 shrink-0 rounded-full bg-success" />
          {trend}
        </span>
      )}
      {isExpanded && <FigureText text={typeof value === 'number' ? `${text} so'm` : text} size={15} className="mt-3 border-t pt-2.5" />}
    </button>
  )
}

/** Shrinks with the card instead of being cut off. */
function FigureText({ text, size = 20, className }: { text: string; size?: number; className?: string }) {
  const { figure, unit } = splitUnit(text)
  return (
    <span className={classes('figure block', className)} style={figureStyle(size, figure, unit)}>
      <MoneyText text={text} />
    </span>
  )
}
