import { expect, test } from 'vitest'
import { dealIntoGroups } from './debtGroups'

test('a loan taken after the sale of the last day of a year stands among those of today', () => {
  const sunday = '2028-12-31'
  const days = ['2029-01-01', sunday, '2028-12-25', '2028-12-24', '2028-11-30', '2027-12-31']
  const groups = dealIntoGroups(
    days.map((day) => ({ day })),
    sunday,
  )
  expect(groups.map(({ title, lines }) => [title, ...lines.map(({ day }) => day)])).toEqual([
    ['Bugun', '2029-01-01', sunday],
    ['Shu hafta', '2028-12-25'],
    ['Shu oy', '2028-12-24'],
    ['Shu yil', '2028-11-30'],
    ['Eskirgan', '2027-12-31'],
  ])
})
