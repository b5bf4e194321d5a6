import { expect, test } from 'vitest'
import { DIRECTOR_SOURCE } from '#/sales/sourceBranch'
import { type ExpenseForm, emptyExpenseForm, expenseCategories, readExpense, type Spender } from './expenseForm'

const today = '2026-12-31'
const entry: ExpenseForm = { ...emptyExpenseForm, turi: 'Transport', miqdor: '1500.5', sabab: ' ' }
const director: Spender = { id: 'd', role: 'direktor', branchId: null }
const manager: Spender = { id: 'm', role: 'menejer', branchId: 'own' }
const employee: Spender = { id: 'x', role: 'xodim', branchId: 'own' }

test.each<[string, Partial<ExpenseForm>, Spender, object]>([
  ['of the own branch', {}, employee, { branch_id: 'own', source: 'branch', miqdor: 1500.5, sabab: null, sana: today, created_by: 'x' }],
  ["of the director's money", { source: DIRECTOR_SOURCE }, manager, { branch_id: 'own', source: 'director' }],
  ['of a chosen branch', { source: 'other', day: '2026-12-01' }, director, { branch_id: 'other', source: 'branch', sana: '2026-12-01' }],
  [
    "of the director's money for a branch",
    { source: DIRECTOR_SOURCE, branchId: 'named' },
    director,
    { branch_id: 'named', source: 'director' },
  ],
  ['of an own type', { isOwnCategory: true, customCategory: ' oylik ' }, manager, { turi: 'Oylik' }],
])('an expense %s', (_, fields, spender, expected) => {
  expect(readExpense({ ...entry, ...fields }, spender, today)).toMatchObject(expected)
})

test.each<[string, Partial<ExpenseForm>, Spender]>([
  ['Xodim "Direktordan" chiqim qila olmaydi', { source: DIRECTOR_SOURCE, miqdor: '' }, employee],
  ['Filialni tanlang yoki "Direktordan"ni tanlang', { source: DIRECTOR_SOURCE }, director],
  ['Filialni tanlang yoki "Direktordan"ni tanlang', {}, { ...director, branchId: 'own' }],
  ['Filialni tanlang yoki "Direktordan"ni tanlang', { source: 'other' }, { ...manager, branchId: null }],
  ["Faqat o'z filialingiz uchun chiqim kirita olasiz", { source: 'other', turi: '' }, manager],
  ['Xarajat turini tanlang', { isOwnCategory: true, customCategory: ' ', miqdor: '' }, manager],
  ['Xodimga qarz «Xodim qarzlari» sahifasida beriladi', { isOwnCategory: true, customCategory: 'xodim QARZI' }, manager],
  ["Miqdor 0 dan katta bo'lishi kerak", { miqdor: '0.', day: '2027-01-01' }, manager],
  ['Kelajak sanasi tanlanmaydi', { day: '2027-01-01' }, manager],
])('refuses with "%s"', (text, fields, spender) => {
  expect(readExpense({ ...entry, ...fields }, spender, today)).toMatchObject({ text })
})

test('the types that were used stand once, behind the usual ones', () => {
  expect(expenseCategories(['Reklama', null, 'Boshqa', 'Reklama'])).toEqual([
    'Ijara',
    'Oylik',
    'Transport',
    'Kommunal',
    'Boshqa',
    'Reklama',
  ])
})
