import { expect, test } from 'vitest'
import { formatRegisterPhone, formatUzPhone, formatUzPhoneInput } from './phone'

test.each([
  ['', '+998', '+998 '],
  ['998901234567', '+998 90 123 45 67', '+998 90 123 45 67'],
  ['+998 90 123 45 67 89', '+998 90 123 45 67', '+998 90 123 45 67'],
  ['+998 +998 90 123 45 67', '+998 90 123 45 67', '+998 90 123 45 67'],
  ['+998 998901234567', '+998 90 123 45 67', '+998 90 123 45 67'],
  ['9012', '+998 90 12', '+998 90 12'],
  ['99', '+998', '+998 99'],
  ['9+998 ', '+998 9', '+998 9'],
  ['+99', '+998', '+998 '],
  ['+98 90 12', '+998 90 12', '+998 90 12'],
  ['+9990 12', '+998 90 12', '+998 90 12'],
  ['99 123 45 67', '+998 99 123 45 67', '+998 99 123 45 67'],
])('"%s"', (typed, masked, registered) => {
  expect([formatUzPhoneInput(typed), formatRegisterPhone(typed)]).toEqual([masked, registered])
})

test.each([
  ['998901234567', '+998 90 123 45 67'],
  ['8 (99) 812-34-56', '+998 99 812 34 56'],
  ['90123456', ''],
  [null, ''],
])('the stored number %s', (phone, shown) => {
  expect(formatUzPhone(phone)).toBe(shown)
})
