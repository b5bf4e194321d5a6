import { expect, test } from 'vitest'
import { nameMissingSale, needsShiftConfirmation, shiftDateOf, shiftDayFilter } from './smena'

test('the shift day that the backend has set comes before the day of creation', () => {
  const created_at = '2026-03-02T06:00:00Z'
  expect(shiftDateOf({ created_at, smena_sana: '2026-03-03' })).toBe('2026-03-03')
  expect(shiftDateOf({ created_at, smena_sana: null })).toBe('2026-03-02')
})

test('the filter of a shift day, also at the end of a year and of a leap February', () => {
  expect(shiftDayFilter('2026-12-31')).toBe(
    'smena_sana.eq.2026-12-31,and(smena_sana.is.null,created_at.gte.2026-12-31T00:00:00+05:00,created_at.lt.2027-01-01T00:00:00+05:00)',
  )
  expect(shiftDayFilter('2028-02-28')).toContain('created_at.lt.2028-02-29T')
})

test('everybody but the director is asked before the shift closes', () => {
  expect(['direktor', 'menejer', 'xodim', undefined].map(needsShiftConfirmation)).toEqual([false, true, true, true])
})

test.each([
  ['2026-10-07', 'Keyingi smena savdosi hali'],
  ['2026-10-06', 'Bugungi savdo hali'],
  ['2026-10-05', '05.10.2026dan beri savdo'],
  ['2026-09-30', 'Bugungi savdo hali'], // or for longer
])('who counts on 6 October and has entered no sale since %s reads: %s', (since, missing) => {
  expect(nameMissingSale(since, '2026-10-06')).toBe(missing)
})
