import { expect, test } from 'vitest'
import { dayBounds, tashkentDate, tashkentParts, tashkentTime } from './tashkent'

test.each([
  ['2026-03-01T18:59:59Z', '2026-03-01', '23:59'],
  ['2026-03-01T19:00:00Z', '2026-03-02', '00:00'],
  ['2026-12-31T23:05:00-03:00', '2027-01-01', '07:05'],
])('%s is %s %s in Tashkent', (moment, day, time) => {
  expect([tashkentDate(moment), tashkentTime(moment)]).toEqual([day, time])
  const parts = tashkentParts(moment)
  expect([`${parts.year}-${parts.month}-${parts.day}`, `${parts.hour}:${parts.minute}`]).toEqual([day, time])
})

test('the bounds of a period lie on its first and its last day', () => {
  const { from, to } = dayBounds('2026-02-28', '2026-03-01')
  expect([tashkentDate(from), tashkentDate(to)]).toEqual(['2026-02-28', '2026-03-01'])
  expect(tashkentDate(new Date(to).getTime() + 1)).toBe('2026-03-02')
})
