/*
 * Checks the first and last day of each kind of period, with today passed in so that the result
 * does not hang on the clock.
 */
import { expect, test } from 'vitest'
import { managerPeriodRange } from './managerPeriod'

// A week goes back six days, as both ends count. A month back from 31 March ends on 28 February.
// An end before the start gives way to today, and a start after today without an end stands alone.
test.each([
  ['1d', '2026-12-30', undefined, undefined, '2026-12-30', '2026-12-30'],
  ['1w', '2026-12-30', undefined, undefined, '2026-12-24', '2026-12-30'],
  ['1m', '2026-03-31', undefined, undefined, '2026-02-28', '2026-03-31'],
  ['1m', '2026-01-15', undefined, undefined, '2025-12-15', '2026-01-15'],
  ['1y', '2026-12-30', undefined, undefined, '2025-12-30', '2026-12-30'],
  ['custom', '2026-12-30', '2026-12-01', '2026-12-05', '2026-12-01', '2026-12-05'],
  ['custom', '2026-12-30', '2026-12-07', '2026-12-05', '2026-12-07', '2026-12-30'],
  ['custom', '2026-12-30', '2027-01-02', undefined, '2027-01-02', '2027-01-02'],
] as const)('"%s" on %s, chosen %s to %s: from %s to %s', (period, today, start, end, from, to) => {
  expect(managerPeriodRange(period, start, end, today)).toEqual({ from, to })
})
