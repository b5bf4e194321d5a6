import { clockTime, type DateRange, type DayKey, formatYmd, parseYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { Tone } from '#/core/ui/Badge'
import { SHORT_MONTH_NAMES } from '#/core/ui/calendarNames'
import { expectedSince, expectedUntil, listDays } from '../../expectedDays'
import { lateMinutes, toWorkDays } from '../workDays'
import type { AnalyticsRecords } from './analyticsQuery'

export const DAY_STATES = {
  worked: { label: '🟢 Ishlagan', tone: 'success' },
  late: { label: '🟡 Kechikkan', tone: 'warning' },
  absent: { label: '🔴 Kelmagan', tone: 'destructive' },
  leave: { label: "🟣 Ta'tilda", tone: 'violet' },
  rest: { label: '🔵 Dam olish', tone: 'primary' },
} as const satisfies Record<string, { label: string; tone: Tone }>

export type AnalyticsDay = {
  date: DayKey
  /** Nobody expected him on the last two: they lie ahead, or before he was hired. */
  state: keyof typeof DAY_STATES | 'future' | 'before'
  checkIn: string
  checkOut: string
  lateMin: number
  /** Of the stays that have ended. */
  workedMin: number
}

export type WorkTimes = { workStart: string; workEnd: string; offDays: readonly number[]; hiredAt?: string | null }

/** Who came counts as at work, also on a day of leave or rest. */
export function analyticsDaysOf(records: AnalyticsRecords, range: DateRange, times: WorkTimes, now: Date): AnalyticsDay[] {
  const { workStart, offDays, hiredAt } = times
  const worked = new Map(toWorkDays(records.sessions).map((day) => [day.day, day]))
  const leaves = records.leaves.filter(({ status }) => status === 'tasdiqlangan')
  const until = expectedUntil(now, workStart)
  const since = expectedSince(range.from, hiredAt)
  const stateWithoutWork = (date: DayKey) => {
    if (date < since) return 'before'
    if (leaves.some(({ boshlanish_sana, tugash_sana }) => boshlanish_sana <= date && date <= tugash_sana)) return 'leave'
    if (offDays.includes(parseYmd(date).getDay())) return 'rest'
    return date > until ? 'future' : 'absent'
  }
  return listDays(range).map((date) => {
    const day = worked.get(date)
    if (!day) return { date, state: stateWithoutWork(date), checkIn: '', checkOut: '', lateMin: 0, workedMin: 0 }
    const lateMin = lateMinutes(day, workStart)
    const clock = { checkIn: clockTime(day.checkIn), checkOut: clockTime(day.checkOut) }
    return { date, state: lateMin > 0 ? 'late' : 'worked', ...clock, lateMin, workedMin: day.minutes }
  })
}

export const isExpected = ({ state }: AnalyticsDay): boolean => state !== 'future' && state !== 'before'
export const isAtWork = ({ state }: AnalyticsDay): boolean => state === 'worked' || state === 'late'

const BONUS_PER_POINT = 100_000
const MOST_BONUS_POINTS = 15
const POINTS_PER_LATE_DAY = 2

export function performanceScore(days: readonly AnalyticsDay[], bonus: number): number {
  const count = (state: AnalyticsDay['state']) => days.filter((day) => day.state === state).length
  const worked = days.filter(isAtWork).length
  const expected = worked + count('absent')
  if (expected === 0 && count('leave') === 0) return 0
  const attendance = expected ? (worked / expected) * 100 : 100
  const points = attendance - POINTS_PER_LATE_DAY * count('late') + Math.min(MOST_BONUS_POINTS, bonus / BONUS_PER_POINT)
  return Math.min(100, Math.max(0, Math.round(points)))
}

/** Campaigns and bonuses given by hand, the largest sum first. */
export function bonusSources({ bonuses, payouts }: AnalyticsRecords) {
  const all = [
    ...payouts.map(({ amount, motivation_campaigns }) => ({ name: motivation_campaigns?.medicine_name || 'Motiv (kampaniya)', amount })),
    ...bonuses.map(({ amount, note }) => ({ name: note?.trim() || "Qo'lda berilgan bonus", amount })),
  ]
  return [...groupBy(all, ({ name }) => name)]
    .map(([name, entries]) => ({ name, sum: sumMoney(entries.map(({ amount }) => amount)) }))
    .sort((a, b) => b.sum - a.sum)
}

export function monthlyTrend(days: readonly AnalyticsDay[], { bonuses, payouts }: AnalyticsRecords) {
  const paid = [
    ...bonuses.map(({ amount, created_at }) => ({ amount, day: formatYmd(new Date(created_at)) })),
    ...payouts.map(({ amount, sana }) => ({ amount, day: sana })),
  ]
  return [...groupBy(days, ({ date }) => date.slice(0, 7))].map(([month, ofMonth]) => ({
    name: SHORT_MONTH_NAMES[Number(month.slice(5)) - 1] ?? month,
    worked: ofMonth.filter(isAtWork).length,
    late: ofMonth.filter(({ state }) => state === 'late').length,
    bonus: sumMoney(paid.filter(({ day }) => day.startsWith(month)).map(({ amount }) => amount)),
  }))
}
