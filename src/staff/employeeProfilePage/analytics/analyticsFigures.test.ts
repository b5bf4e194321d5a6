/*
 * Checks the period ranges, the performance score, the bonus sums and the proofs of the discipline
 * rating against a fixed moment. Days are built from sessions and terms by the real `workDaysOf`,
 * or by hand where only their state matters.
 */
import { expect, test } from 'vitest'
import { type WorkDay, workDaysOf } from '#/attendance/workDays'
import { USUAL_TERMS } from '#/attendance/workTerms'
import { bonusSources, monthlyTrend, performanceScore } from './analyticsFigures'
import { analyticsDays } from './analyticsPeriod'
import type { AnalyticsRecords } from './analyticsQuery'
import { disciplineProofs } from './disciplineProofs'

const now = new Date('2026-05-08T12:00+05:00') // a Friday
const nothing: AnalyticsRecords = { sessions: [], terms: USUAL_TERMS, repayments: [], bonuses: [], payouts: [] }
const session = (from: string, to: string) => ({
  user_id: 'ali',
  keldim_vaqt: `2026-05-${from}+05:00`,
  ketdim_vaqt: `2026-05-${to}+05:00`,
})
/**
 * The 4th has two sessions with a break between them, the 5th starts late and the 6th early.
 */
const sessions = [
  session('04T09:00:40', '04T12:00'),
  session('04T13:00', '04T19:30'),
  session('05T09:20', '05T18:00'),
  session('06T08:00', '06T17:00'),
]

test.each([
  ['last_month', '2025-12-01', '2025-12-31'],
  ['last_3', '2025-11-01', '2026-01-31'],
  ['last_6', '2025-08-01', '2026-01-31'],
  ['this_year', '2026-01-01', '2026-12-31'],
] as const)('%s reaches over the turn of the year', (period, from, to) => {
  // Starting from the 31st matters: going back two months with the day kept would give 31
  // November, which `Date` rolls over into December.
  expect(analyticsDays(period, new Date('2026-01-31T12:00'))).toEqual({ from, to })
})

test.each([
  [[], 0, 0],
  [['leave', 'future'], 0, 100],
  [['worked', 'late', 'absent', 'absent'], 0, 48],
  [['worked', 'absent'], 2_000_000, 65],
] as const)('the performance of %j with a bonus of %i is %i', (states, bonus, score) => {
  const days = states.map(
    (state): WorkDay => ({ date: '', state, checkIn: '', checkOut: '', lateMin: 0, workedMin: 0, summary: undefined }),
  )
  // In the third case two of four expected days were attended, the late one included: 50 less 2
  // for being late is 48.
  expect(performanceScore(days, bonus)).toBe(score)
})

test('bonuses add up by their source, and by month', () => {
  // The note has spaces around it on purpose: trimmed, it joins the campaign of the same name, 50
  // + 100 = 150. The empty note falls back to the general name.
  const bonuses = [
    { amount: 50, note: ' Aspirin ', created_at: '2026-04-30T08:00:00Z' },
    { amount: 20, note: '', created_at: '2026-04-10T08:00:00Z' },
  ]
  const payouts = [{ amount: 100, sana: '2026-05-02', motivation_campaigns: { medicine_name: 'Aspirin' } }]
  const records = { ...nothing, bonuses, payouts }
  expect(bonusSources(records)).toEqual([
    { name: 'Aspirin', sum: 150 },
    { name: "Qo'lda berilgan bonus", sum: 20 },
  ])
  // Nobody worked, but the days are still needed, because `monthlyTrend` takes its months from
  // them.
  const days = workDaysOf([], { from: '2026-04-01', to: '2026-05-31' }, USUAL_TERMS, now)
  expect(monthlyTrend(days, records).map(({ bonus }) => bonus)).toEqual([70, 100])
})

test('each part of the discipline rating names its days', () => {
  const terms = { ...USUAL_TERMS, free: { '2026-05-03': 'rest', '2026-05-07': 'leave' } } as const
  // By 8 May six days were expected: the 1st, 2nd, 4th, 5th, 6th and 8th. The 3rd is rest and the
  // 7th leave, hence 3/6.
  const proofs = disciplineProofs({ rows: sessions, range: { from: '2026-05-01', to: '2026-05-31' }, terms }, now)
  expect(proofs.attendance).toEqual({
    title: '📅 Ishlangan kunlar (3/6)',
    items: [
      { date: '2026-05-04', meta: '09:00 → 19:30' },
      { date: '2026-05-05', meta: '09:20 → 18:00' },
      { date: '2026-05-06', meta: '08:00 → 17:00' },
    ],
  })
  // On the 4th the break is left out: 3 hours and 6 hours 30 make 9 hours 30.
  expect(proofs.workHours.items.map(({ meta }) => meta)).toEqual(['9s 30d · OT +1s 30d', '8s 40d', '9s 0d'])
  expect(proofs.leave.title).toBe('🌴 Ruxsatli dam (1)')
  expect(proofs.penalty.items).toEqual([
    { date: '2026-05-01', meta: '🔴 Kelmadi' },
    { date: '2026-05-02', meta: '🔴 Kelmadi' },
    { date: '2026-05-05', meta: '🟡 Kelgan: 09:20 (+20 daq)' },
    { date: '2026-05-08', meta: '🔴 Kelmadi' },
  ])
})
