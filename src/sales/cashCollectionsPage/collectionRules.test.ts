import { expect, it } from 'vitest'
import { compactCollectionAmount, leftBehindRange, sumToHandOver } from './collectionRules'
import { historyPeriodPreset } from './historyPeriod'

it.each([
  [2_340_000_000, '2,3 mlrd'],
  [1_500_000, '1,5 mln'],
  [2_000_000, '2 mln'],
  [999_999, '1000 ming'],
  [350_400, '350 ming'],
  [-740, '740'],
])('%d so‘m is short for %s', (amount, text) => {
  expect(compactCollectionAmount(amount)).toBe(text)
})

it('hands over what is left of each day, and nothing of a day that lacks money', () => {
  expect(sumToHandOver([{ qoldiq: 500 }, { qoldiq: -200 }])).toBe(500)
})

it('leaves days behind until yesterday in Tashkent', () => {
  expect(leftBehindRange('2026-11-03', '2026-11-26')).toBe('03.11–25.11')
})

it.each([
  ['yesterday', '2027-01-31', '2027-01-31'],
  ['week', '2027-01-26', '2027-02-01'],
  ['month', '2027-02-01', '2027-02-28'],
  ['quarter', '2027-01-01', '2027-02-01'],
  ['year', '2027-01-01', '2027-12-31'],
])('the history of a %s', (preset, startDate, endDate) => {
  expect(historyPeriodPreset(preset, '2027-02-01')).toEqual({ preset, startDate, endDate })
})
