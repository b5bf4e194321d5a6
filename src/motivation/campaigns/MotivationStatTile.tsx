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
}

/** A figure of one campaign or of many. */
export function MotivationStatTile({ label, value, icon, tone = 'plain' }: MotivationStatTileProps) {
  return <StatCard title={label} value={value === undefined ? '—' : formatBonus(value)} icon={icon} className={INKS[tone]} />
}
