import { expect, it } from 'vitest'
import { nearestAmounts, payableAmount, typeAmount, typeQuantity } from './productBonus'

const empty = { quantity: '', amount: '' }

it.each([
  ['units', typeQuantity('3', 12_000, empty), { quantity: '3', amount: '36000' }, undefined, 36_000],
  ['an amount of whole units', typeAmount('36000', 12_000, empty), { quantity: '3', amount: '36000' }, undefined, 36_000],
  ['an amount between two', typeAmount('30000', 12_000, empty), { quantity: '2.5', amount: '30000' }, [24_000, 36_000], 0],
  ['an amount just beside one', typeAmount('36001', 12_000, empty), { quantity: '3', amount: '36001' }, [36_000, 48_000], 0],
  ['half a unit', typeQuantity('2.5', 12_000, empty), { quantity: '2.5', amount: '30000' }, [24_000, 36_000], 0],
  ['nothing', typeQuantity('', 12_000, { quantity: '3', amount: '36000' }), empty, undefined, 0],
])('%s', (_, fields, expected, nearest, payable) => {
  expect(fields).toEqual(expected)
  expect(nearestAmounts(fields, 12_000)).toEqual(nearest)
  expect(payableAmount(fields, 12_000)).toBe(payable)
})
