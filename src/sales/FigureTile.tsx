import type { LucideIcon } from 'lucide-react'
import { fmtSom } from '#/core/numberFormat'
import type { Read } from '#/core/query/joinReads'
import { StatCard } from '#/core/ui/StatCard'

const INKS = { primary: 'text-primary', success: 'text-success', destructive: 'text-destructive', gold: 'text-gold-ink' }

type FigureTileProps<Data> = {
  title: string
  icon?: LucideIcon
  /** What the figure is made from. Until it is there the tile waits, and one that could not be read is no 0. */
  read: Read<Data>
  value: (data: Data) => number
  /** What the figure does not say by itself. */
  note?: (data: Data) => string | undefined
  format?: (amount: number) => string
  tone?: keyof typeof INKS | ((amount: number) => keyof typeof INKS | undefined)
  /** Takes the whole row. */
  isWide?: boolean
}

export function FigureTile<Data>({ title, icon, read, value, note, format = fmtSom, tone, isWide }: FigureTileProps<Data>) {
  const amount = read.data === undefined ? undefined : value(read.data)
  const text = amount === undefined ? (read.isError ? '—' : '…') : format(amount)
  // What is not known is neither good nor bad.
  const ink = typeof tone !== 'function' ? tone : amount !== undefined ? tone(amount) : isWide ? 'primary' : undefined
  const look = isWide && (ink === 'primary' || ink === 'success' || ink === 'destructive') ? { isMain: true, color: ink } : {}
  const explanation = read.data === undefined ? undefined : note?.(read.data)
  return (
    <StatCard title={title} icon={icon} value={text} {...look} className={ink && INKS[ink]}>
      {explanation && <p className="text-ink-3 text-xs">{explanation}</p>}
    </StatCard>
  )
}
