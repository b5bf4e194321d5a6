import { expect, test } from 'vitest'
import { parseUstama, priceWithUstama, ustamaProfit } from './ustama'

test.each([
  [' 12,5 ', 12.5],
  ['1,5,3', null],
  ['1.005', 1],
  [0, 0],
  ['300', 300],
  ['300.001', null],
  ['-1', null],
  ['abc', null],
  [' ', null],
  [null, null],
])('the markup typed as %j', (typed, ustama) => {
  expect(parseUstama(typed)).toBe(ustama)
})

test('price and profit are whole amounts', () => {
  expect([priceWithUstama(999, 12.5), priceWithUstama(1000)]).toEqual([1124, 1200])
  expect(ustamaProfit(1_000_000, 20, 100_000.4)).toEqual({ rate: 1 / 6, gross: 166_667, net: 66_667 })
})
