import { afterEach, expect, test, vi } from 'vitest'
import {
  addDays,
  type DatePreset,
  daysBetween,
  formatDateDmy,
  formatDateTime,
  formatYmd,
  getDateRangePreset,
  isValidIsoDate,
  parseYmd,
  periodStart,
} from './days'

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

test.each([
  ['2026-12-31', 1, '2027-01-01'],
  ['2028-03-01', -1, '2028-02-29'],
  ['2026-03-01', 45, '2026-04-15'],
])('%s and %i days is %s', (day, days, later) => {
  expect([addDays(day, days), daysBetween(day, later)]).toEqual([later, days])
})

test.each([
  ['2026-11-01', '2026-10-26', '2026-11-01', '2026-10-01'],
  ['2026-06-15', '2026-06-15', '2026-06-01', '2026-04-01'],
  ['2027-01-02', '2026-12-28', '2027-01-01', '2027-01-01'],
])('the periods of %s', (day, week, month, quarter) => {
  const starts = (['week', 'month', 'quarter', 'year'] as const).map((unit) => periodStart(unit, day))
  expect(starts).toEqual([week, month, quarter, `${day.slice(0, 4)}-01-01`])
})

test.each([
  ['2028-02-29', true],
  ['2026-02-30', false],
  ['2026-2-3', false],
  ['2026-02-03T00:00', false],
  ['', false],
])('"%s" is a day: %s', (text, isDay) => {
  expect(isValidIsoDate(text)).toBe(isDay)
})

test('a moment is written by the clock of the device', () => {
  expect([formatDateTime(new Date(2026, 11, 31, 9, 5)), formatDateTime(null), formatDateTime('?')]).toEqual(['31.12.2026 09:05', '', ''])
})
