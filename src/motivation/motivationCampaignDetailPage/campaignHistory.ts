import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { formatBonus, returnedUnits, soldUnits } from '../bonusFigures'
import type { MotivationReturn, MotivationSale } from '../campaign'

type History = { sales: readonly MotivationSale[]; returns: readonly MotivationReturn[] }

export type DailyPoint = { sana: DayKey; sotildi: number; qaytarildi: number }

/** The days on which anything was sold or returned, the oldest first. */
export function dailyPoints({ sales, returns }: History): DailyPoint[] {
  const soldOn = groupBy(sales, ({ sana }) => sana)
  const returnedOn = groupBy(returns, ({ sana }) => sana)
  return [...new Set([...soldOn.keys(), ...returnedOn.keys()])].sort().map((sana) => ({
    sana,
    sotildi: soldUnits({ sales: soldOn.get(sana) }),
    qaytarildi: returnedUnits({ returns: returnedOn.get(sana) }),
  }))
}

export type TimelineEvent = { id: string; at: string; kind: 'sale' | 'return' | 'archive'; text: string }

/** What became of a campaign, the newest first. */
export function timelineEvents(
  { sales, returns }: History,
  archivedAt: string | null,
  nameOf: (accountId: string) => string,
): TimelineEvent[] {
  const events: TimelineEvent[] = [
    ...sales.map((sale) => ({
      id: sale.id,
      at: sale.created_at,
      kind: 'sale' as const,
      text: `${nameOf(sale.employee_id)} ${formatBonus(sale.quantity)} dona sotdi (+${formatBonus(sale.bonus_amount)})`,
    })),
    ...returns.map((entry) => ({
      id: entry.id,
      at: entry.created_at,
      kind: 'return' as const,
      text: `${nameOf(entry.employee_id)} ${formatBonus(entry.returned_quantity)} dona qaytardi (-${formatBonus(entry.returned_bonus)})`,
    })),
  ]
  if (archivedAt) events.push({ id: 'archive', at: archivedAt, kind: 'archive', text: '📦 Motiv arxivlandi' })
  const byTime = (one: TimelineEvent, other: TimelineEvent) => (one.at < other.at ? -1 : one.at > other.at ? 1 : 0)
  return events.sort(byTime).reverse()
}
