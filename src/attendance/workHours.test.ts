import { expect, test } from 'vitest'
import { dailyWorkSummary, formatHoursMinutes, minutesBySession, workedMsBefore } from './workHours'

/** Times by the clock in Tashkent; `null` while the session is open. */
const worked = (...spans: [from: string, to: string | null][]) =>
  spans.map(([from, to], index) => ({
    id: String(index),
    user_id: 'ali',
    keldim_vaqt: from && `2026-05-${from}+05:00`,
    ketdim_vaqt: to && `2026-05-${to}+05:00`,
  }))
const now = new Date('2026-05-05T10:00:00+05:00')

test.each<[string, ReturnType<typeof worked>, [string, number, number, string[]][]]>([
  ['a day', worked(['04T09:00:00', '04T18:00:00']), [['2026-05-04', 540, 540, []]]],
  [
    'a night is cut at midnight',
    worked(['03T20:00:00', '04T06:00:00']),
    [
      ['2026-05-04', 360, 360, []],
      ['2026-05-03', 240, 240, []],
    ],
  ],
  ['which ends at midnight', worked(['03T20:00:00', '04T00:00:00']), [['2026-05-03', 240, 240, []]]],
  [
    'an open session lasts until now',
    worked(['04T02:00:00', null]),
    [
      ['2026-05-05', 600, 600, []],
      ['2026-05-04', 1320, 1080, ['Kunlik jami 22s 0d — 18 soatdan ortiq', 'Ketdim bosilmagan — sessiya 22s 0d ochiq']],
    ],
  ],
  [
    'the limit holds for the whole day',
    worked(['04T10:00:00', '04T20:00:00'], ['04T00:00:00', '04T09:30:00']),
    [['2026-05-04', 1170, 1080, ['Kunlik jami 19s 30d — 18 soatdan ortiq']]],
  ],
  [
    'the minutes that the clock shows',
    worked(['04T08:59:50', '04T12:00:10'], ['04T13:00:50', '04T18:00:10']),
    [['2026-05-04', 481, 481, []]],
  ],
  [
    'two phones',
    worked(['04T09:00:00', '04T17:00:00'], ['04T09:05:00', '04T16:00:00'], ['04T16:30:00', '04T18:00:00']),
    [['2026-05-04', 540, 540, []]],
  ],
  ['a check-out before the check-in', worked(['04T09:00:00', '04T08:00:00']), [['2026-05-04', 0, 0, []]]],
  ['no check-in', worked(['', null], ['abc', null]), []],
])('%s', (_, sessions, days) => {
  const summary = dailyWorkSummary(sessions, now)
  expect(summary.map((day) => [day.day, day.totalMinutes, day.creditedMinutes, day.reasons])).toEqual(days)
})

test('a day knows when it began and when somebody last checked out', () => {
  const [day] = dailyWorkSummary(worked(['05T08:00:00', null], ['05T06:00:00', '05T07:00:00']), now)
  expect(day?.segments.map((segment) => segment.sessionId)).toEqual(['1', '0'])
  expect([day?.firstIn, day?.lastOut]).toEqual([new Date('2026-05-05T06:00:00+05:00'), new Date('2026-05-05T07:00:00+05:00')])
})

test('of two phones the hours count once, also beside a running clock', () => {
  const sessions = worked(['05T06:00:00', '05T08:00:00'], ['05T07:00:00', '05T09:30:00'], ['05T07:30:00', null])
  expect([...minutesBySession(sessions)]).toEqual([
    ['0', 120],
    ['1', 90],
  ])
  expect(workedMsBefore(sessions[2], sessions)).toBe(90 * 60_000)
})

test.each([
  [61.4, '1s 1d'],
  [1500, '25s 0d'],
  [-3, '0s 0d'],
])('%s minutes are %s', (minutes, text) => {
  expect(formatHoursMinutes(minutes)).toBe(text)
})
