import { expect, test } from 'vitest'
import { formatPharmacyCode, normalizeLogin, normalizePharmacyCode, validateLogin } from './logins'

test.each([
  ['12a3 4567', '123456', '123 456'],
  ['123', '123', '123'],
  ['', '', ''],
])('pharmacy ID typed as "%s"', (typed, code, shown) => {
  expect(normalizePharmacyCode(typed)).toBe(code)
  expect(formatPharmacyCode(code)).toBe(shown)
})

test.each([
  ['  Ali_01@dorixona.uz ', 'ali_01', ''],
  ['ali 01', 'ali01', ''],
  [' @a', '', 'Loginni kiriting'],
  ['al', 'al', "Login kamida 3 belgidan iborat bo'lishi kerak"],
  ['a'.repeat(24), 'a'.repeat(24), ''],
  ['a'.repeat(25), 'a'.repeat(25), 'Login 24 belgidan oshmasligi kerak'],
  ['ali-01', 'ali-01', 'Faqat kichik harflar, raqamlar va _ belgisi ruxsat etiladi'],
])('login typed as "%s"', (typed, login, error) => {
  expect(normalizeLogin(typed)).toBe(login)
  expect(validateLogin(typed)).toBe(error)
})
