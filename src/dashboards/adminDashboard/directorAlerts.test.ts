import { expect, test } from 'vitest'
import { directorAlerts } from './directorAlerts'

const today = '2026-12-31'
const sold = [{ branch_id: 'a', sana: '2026-12-31', naxt: 5 }]
const quiet = { outsideArea: 0, gpsFailed: 0, sofFoyda: 0 }

test.each([
  ['nothing to tell', quiet, sold, today, []],
  ['everything, the most urgent first', { outsideArea: 2, gpsFailed: 1, sofFoyda: -5 }, sold, today, ['outside', 'gps', 'loss']],
  ['today has spent but not sold yet', { ...quiet, sofFoyda: -5 }, [], today, []],
  ['yesterday has spent and never sold', { ...quiet, sofFoyda: -5 }, [], '2026-12-30', ['loss']],
])('%s', (_, totals, sales, day, expected) => {
  expect(directorAlerts(totals, sales, { from: day, to: day }, today).map(({ id }) => id)).toEqual(expected)
})
