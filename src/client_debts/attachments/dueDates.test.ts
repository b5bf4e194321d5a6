import { expect, test } from 'vitest'
import { dueQuickPicks } from './dueDates'

test.each([
  ['2026-01-31', ['2026-02-07', '2026-02-15', '2026-02-28']],
  ['2026-12-31', ['2027-01-07', '2027-01-15', '2027-01-31']],
])('from %s on', (today, days) => {
  expect(dueQuickPicks(today).map(({ day }) => day)).toEqual(days)
})
