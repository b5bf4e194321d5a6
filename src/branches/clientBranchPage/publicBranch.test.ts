import { expect, it } from 'vitest'
import { checkFeedback, emptyFeedback } from './publicBranch'

const request = { name: 'Malika', medicine: 'Insulin', quantity: '2 dona', phone: '+998 90 123 45 67' }

it.each([
  ['complaint', { message: ' ab ' }, 'Iltimos, fikringizni yozing'],
  ['complaint', { message: 'abc', phone: '+998 ' }, ''],
  ['feedback', { message: 'abc', phone: '+998 90 123 45 6' }, 'Telefon raqam formati noto‘g‘ri'],
  ['medicine_request', request, ''],
  ['medicine_request', { ...request, quantity: ' ' }, 'Barcha maydonlarni to‘g‘ri to‘ldiring'],
  ['medicine_request', { ...request, phone: '+998 90 123 45 6' }, 'Barcha maydonlarni to‘g‘ri to‘ldiring'],
] as const)('checks a %s of %o', (kind, entry, mistake) => {
  expect(checkFeedback(kind, { ...emptyFeedback, ...entry })).toBe(mistake)
})
