import { expect, test } from 'vitest'
import { validatePositiveAmount, validateRequired, validateUzPhone } from './validators'

test.each([
  [validateRequired, ' a ', 'OK'],
  [validateRequired, '  ', 'Majburiy maydon'],
  [validatePositiveAmount, '', undefined],
  [validatePositiveAmount, '1.5', 'OK'],
  [validatePositiveAmount, '.', 'Raqam kiriting'],
  [validatePositiveAmount, '0', "0 dan katta bo'lishi kerak"],
  [validateUzPhone, '', undefined],
  [validateUzPhone, '+998 ', undefined],
  [validateUzPhone, '+998 90 123 45 67', 'OK'],
  [validateUzPhone, '+998 90 123 45 6', "To'liq raqam kiriting"],
  [validateUzPhone, '+998 90 123 45 67 8', "Noto'g'ri format"],
])('%o of "%s"', (validate, text, message) => {
  const state = validate(text)
  expect(state.message).toBe(message)
  expect(state.status === 'valid').toBe(message === 'OK')
})
