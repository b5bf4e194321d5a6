import { expect, test } from 'vitest'
import { isEmployeeLoanExpenseType, loanIssuesFromLedger } from './employeeLoanAccounting'

test.each([
  ['  XODIM QARZI ', true],
  ['Xodimga pul berildi', true],
  [' Qarz ', true],
  ['qarz', false],
  ['Bonus', false],
  ['', false],
  [null, false],
])('the expense type %j records a loan: %s', (type, isLoan) => {
  expect(isEmployeeLoanExpenseType(type)).toBe(isLoan)
})

test('the loans that the second cash paid out on a shift day', () => {
  const issue = { category: 'employee_loan_issued', direction: 'out', note: 'Qarz: Ali', reversed_at: null, reversal_of_id: null } as const
  const rows = [
    { ...issue, id: 'today', amount: 500, ref_id: 'a' },
    { ...issue, id: 'next shift', amount: 600, ref_id: 'b' },
    { ...issue, id: 'loan not read', amount: 700, ref_id: 'c' },
    { ...issue, id: 'taken back', amount: 800, ref_id: 'a', reversed_at: '2026-05-10T12:00:00Z' },
    { ...issue, id: 'takes back', amount: 800, ref_id: 'a', reversal_of_id: 'taken back' },
    { ...issue, id: 'expense', amount: 900, ref_id: 'a', category: 'expense' as const },
  ]
  const loan = { user_id: 'ali', sabab: "to'y", created_at: '2026-05-10T18:30:00Z', smena_sana: null }
  const loans = [
    { ...loan, id: 'a' },
    { ...loan, id: 'b', smena_sana: '2026-05-11' },
  ]
  expect(loanIssuesFromLedger(rows, loans, new Map([['ali', 'Ali']]), '2026-05-10')).toEqual([
    { id: 'today', title: 'Ali', amount: 500, note: "to'y" },
    { id: 'loan not read', title: 'Qarz: Ali', amount: 700, note: null },
  ])
  expect(loanIssuesFromLedger(rows, loans, new Map()).map((line) => line.title)).toEqual(['Xodim', 'Xodim', 'Qarz: Ali'])
})
