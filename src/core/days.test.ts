import { afterEach, expect, test, vi } from 'vitest'
import { type DatePreset, formatDateDmy, formatYmd, getDateRangePreset, parseYmd } from './days'

afterEach(() => void vi.useRealTimers())

test.each<[string, DatePreset, string, string]>([
  ['2026-03-31', 'last30', '2026-03-02', '2026-03-31'],
  ['2028-03-01', 'last7', '2028-02-24', '2028-03-01'],
  ['2026-01-01', 'yesterday', '2025-12-31', '2025-12-31'],
  ['2028-02-10', 'month', '2028-02-01', '2028-02-29'],
  ['2026-07-05', 'year', '2026-01-01', '2026-12-31'],
])('on %s, %s runs from %s to %s', (today, preset, from, to) => {
  vi.useFakeTimers({ now: parseYmd(today) })
  expect(getDateRangePreset(preset)).toEqual({ from, to })
})

test('a day begins at local midnight and is written with dots', () => {
  const day = parseYmd('2026-09-10')
  expect([day.getHours(), day.getMinutes(), formatYmd(day)]).toEqual([0, 0, '2026-09-10'])
  expect([formatDateDmy('2026-09-10'), formatDateDmy(day), formatDateDmy(null)]).toEqual(['10.09.2026', '10.09.2026', ''])
})
