import { expect, test } from 'vitest'
import { groupByRecency, recencyAt } from './recency'

const wednesday = new Date(2026, 11, 16, 9)

test.each([
  ['2026-12-16', 'today'],
  [new Date(2026, 11, 16, 23, 59), 'today'],
  ['2026-12-15', 'yesterday'],
  ['2026-12-14', 'week'],
  ['2026-12-13', 'month'], // last Sunday
  ['2026-12-01', 'month'],
  ['2026-11-30', 'older'],
  ['2025-12-16', 'older'],
  ['', 'older'],
  [null, 'older'],
])('%s is %s', (value, recency) => {
  expect(recencyAt(wednesday)(value)).toBe(recency)
})

test('the week counts before the month', () => {
  expect(recencyAt(new Date(2026, 11, 3))('2026-11-30')).toBe('week')
})

test('groups come in their order, without the empty ones', () => {
  const groups = groupByRecency(['2026-01-01', '2026-12-15', '2026-12-16', '2026-12-15'], (day) => day, wednesday)
  expect(groups.map(({ key, items }) => [key, items.length])).toEqual([
    ['today', 1],
    ['yesterday', 2],
    ['older', 1],
  ])
})
