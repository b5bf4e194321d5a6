import { expect, test } from 'vitest'
import { classifyExpense } from './financeCategories'

test.each([
  [' xodim QARZI ', 'director', 'ignore'],
  ['supplier_expense', 'director', 'director_expense'],
  ['supplier_expense', 'branch', 'ignore'],
  ['supplier_payment', 'branch', 'supplier_payment'],
  [' Doktor Bonus ', null, 'doctor_bonus'],
  ['Oylik', 'branch', 'salary'],
  ['oylik', 'branch', 'real_expense'],
  [null, null, 'real_expense'],
])('an expense of type %j paid by %s is %s', (type, source, expected) => {
  expect(classifyExpense(type, source)).toBe(expected)
})
