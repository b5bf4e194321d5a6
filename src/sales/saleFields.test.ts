import { expect, test } from 'vitest'
import { historyIncome, historyTurnover, registerTotal, saleTotal } from './saleFields'
import { salesMoneyTotal, salesRegisterTotal } from './secondCash'

// Each sum tells by its value which amounts are in it.
const register = { naxt: 1, humo: '2', uzkard: 4, click: 8 }
const sale = { ...register, qora_kassa: 16, uyga_pul: 32, ortiqcha_summa: 64 }

test.each([
  ['registerTotal', registerTotal, 15],
  ['historyIncome', historyIncome, 15 + 64],
  ['historyTurnover', historyTurnover, 15 + 16 + 32 + 64],
  ['saleTotal', saleTotal, 15 + 16 + 32 + 64],
])('%s', (_, total, expected) => {
  expect(total(sale)).toBe(expected)
})

test('of several sales', () => {
  expect(salesRegisterTotal([sale, register])).toBe(30)
  expect(salesMoneyTotal([sale, register])).toBe(30 + 32 + 64)
})
