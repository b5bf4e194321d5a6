import { expect, test } from 'vitest'
import { DEFAULT_SMS_BALANCE_SETTINGS, parseSmsBalance, smsBalanceLevel, smsRemainingCount } from './smsBalance'

test.each([
  [15_000, 15_000],
  ['15000', 15_000],
  [{ balance: 15_000 }, 15_000],
  ['', null],
  [null, null],
  ['yo‘q', null],
  [{}, null],
])('the operator’s balance %o is read as %s', (answer, balance) => {
  expect(parseSmsBalance(answer)).toBe(balance)
})

test.each([
  [null, 'empty', 0],
  [-5, 'empty', 0],
  [0, 'empty', 0],
  [1049, 'low', 20],
  [19_999, 'low', 399],
  [20_000, 'ok', 400],
])('a balance of %s is %s and buys %s messages', (balance, level, messages) => {
  expect(smsBalanceLevel(balance, DEFAULT_SMS_BALANCE_SETTINGS)).toBe(level)
  expect(smsRemainingCount(balance, 50)).toBe(messages)
  expect(smsRemainingCount(balance, 0)).toBe(0)
})
