import { expect, test } from 'vitest'
import { humanizeSmsError } from './smsErrors'

test.each([
  ['Текст не прошёл МОДЕРАЦИЮ, balance 0', /moderatsiyadan o'tmagan/],
  ['invalid phone', /^Telefon raqami noto'g'ri$/],
  ['HTTP 401', /avtorizatsiya/],
  ['Nomalum', /^Nomalum$/],
])('the reason "%s" is explained', (error, explanation) => {
  expect(humanizeSmsError(error)).toMatch(explanation)
})

test('no reason needs no explanation', () => {
  expect(humanizeSmsError('')).toBeNull()
})
