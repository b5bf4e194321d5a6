/*
 * Computes the figures of the analytics panel from its days and records: a score from 0 to 100,
 * bonus sums by source, and totals for each month. The functions are pure and share only the rule
 * of which states count as attendance.
 */
import { countDays, isAtWork, type WorkDay } from '#/attendance/workDays'
import { formatYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { Tone } from '#/core/ui/Badge'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import type { AnalyticsRecords } from './analyticsQuery'

export const DAY_STATES = {
  worked: { label: '🟢 Ishlagan', tone: 'success' },
  late: { label: '🟡 Kechikkan', tone: 'warning' },
  absent: { label: '🔴 Kelmagan', tone: 'destructive' },
  leave: { label: "🟣 Ta'tilda", tone: 'violet' },
  rest: { label: '🔵 Dam olish', tone: 'primary' },
} as const satisfies Record<string, { label: string; tone: Tone }>

/** Nobody expected him on the others: they lie ahead, or before he was hired. */
export const isExpected = ({ state }: WorkDay): boolean => state !== 'future' && state !== 'before'

const BONUS_PER_POINT = 100_000
const MOST_BONUS_POINTS = 15
const POINTS_PER_LATE_DAY = 2

export function performanceScore(days: readonly WorkDay[], bonus: number): number {
  const worked = days.filter(isAtWork).length
  const expected = worked + countDays(days, 'absent')
  // Without this an empty period would score 100 by the next line, which is meant for somebody who
  // was on leave.
  if (expected === 0 && countDays(days, 'leave') === 0) return 0
  const attendance = expected ? (worked / expected) * 100 : 100
  // The bonus is capped before it is added: 2,000,000 would be 20 points but counts as 15, so 50%
  // attendance gives 65.
  const points = attendance - POINTS_PER_LATE_DAY * countDays(days, 'late') + Math.min(MOST_BONUS_POINTS, bonus / BONUS_PER_POINT)
  return Math.min(100, Math.max(0, Math.round(points)))
}

/** Campaigns and bonuses given by hand, the largest sum first. */
export function bonusSources({ bonuses, payouts }: AnalyticsRecords) {
  const all = [
    ...payouts.map(({ amount, motivation_campaigns }) => ({ name: motivation_campaigns?.medicine_name || 'Motiv (kampaniya)', amount })),
    ...bonuses.map(({ amount, note }) => ({ name: note?.trim() || "Qo'lda berilgan bonus", amount })),
  ]
  // A note naming a campaign's medicine lands in the same group as that campaign.
  return [...groupBy(all, ({ name }) => name)]
    .map(([name, entries]) => ({ name, sum: sumMoney(entries.map(({ amount }) => amount)) }))
    .sort((a, b) => b.sum - a.sum)
}

export function monthlyTrend(days: readonly WorkDay[], { bonuses, payouts }: AnalyticsRecords) {
  // Hand-given bonuses carry a timestamp and payouts a day, so both are brought to a day key
  // before comparing months.
  const paid = [
    ...bonuses.map(({ amount, created_at }) => ({ amount, day: formatYmd(new Date(created_at)) })),
    ...payouts.map(({ amount, sana }) => ({ amount, day: sana })),
  ]
  // Months come from the days alone; a payment in a month without days is left out.
  return [...groupBy(days, ({ date }) => date.slice(0, 7))].map(([month, ofMonth]) => ({
    name: SHORT_MONTH_NAMES[Number(month.slice(5)) - 1] ?? month,
    worked: ofMonth.filter(isAtWork).length,
    late: countDays(ofMonth, 'late'),
    bonus: sumMoney(paid.filter(({ day }) => day.startsWith(month)).map(({ amount }) => amount)),
  }))
}
