import type { LucideIcon } from 'lucide-react'
import { StatCard } from '#/core/ui/StatCard'
import { formatBonus } from '../bonusFigures'

const INKS = {
  plain: undefined,
  accent: 'text-gold-ink',
  ok: 'text-success',
  debt: 'text-destructive',
  warn: 'text-warning',
}

type MotivationStatTileProps = {
  label: string
  /** Nothing while it is being counted. */
  value: number | undefined
  icon?: LucideIcon
  tone?: keyof typeof INKS
  /** The one that matters most takes a whole row. */
  isMain?: boolean
  isLow?: boolean
}

/** A figure of one campaign or of many. */
export function MotivationStatTile({ label, value, icon, tone = 'plain', isMain, isLow }: MotivationStatTileProps) {
  return (
    <StatCard
      title={label}
      value={value === undefined ? '—' : formatBonus(value)}
      icon={icon}
      isMain={isMain}
      isLow={isLow}
      color={tone === 'debt' ? 'destructive' : undefined}
      className={INKS[tone]}
    />
  )
}
