import { expect, test } from 'vitest'
import { type ClientDebt, type ClientDebtPayment, groupClientDebts } from '../clientDebts'
import { collectedThisMonth, type DebtFilters, divideIntoTabs, filterDebts, findClients, NO_FILTERS, sortClients } from './creditBook'

const debt = (id: string, entries: Partial<ClientDebt> = {}) =>
  ({
    id,
    branch_id: 'a',
    client_name: id,
    phone: null,
    amount: 100,
    paid_amount: 0,
    remaining_amount: 100,
    status: 'active',
    created_at: '2026-05-01',
    ...entries,
  }) as ClientDebt

const me = { user_id: 'me', role: 'xodim', branch_id: 'a' }

test.each<[string, typeof me | { role: string; user_id: string; branch_id: null }, Partial<DebtFilters>, string[]]>([
  ['an employee sees his branch', me, {}, ['1', '2', '3']],
  ['the director sees all', { ...me, role: 'direktor' }, {}, ['1', '2', '3', '4']],
  ['a manager without a branch sees what was read', { ...me, role: 'menejer', branch_id: null }, {}, ['1', '2', '3', '4']],
  ['"mine" are those that I answer for or have written', me, { employee: 'mine' }, ['1', '2']],
  ['a named colleague answers for his', me, { employee: 'other' }, ['2', '3']],
  ['a debt passes all filters', { ...me, role: 'direktor' }, { status: 'overdue', branch: 'b' }, ['4']],
])('%s', (_, viewer, filters, ids) => {
  const debts = [
    debt('1', { employee_id: 'me' }),
    debt('2', { employee_id: 'other', created_by_employee_id: 'me' }),
    debt('3', { employee_id: 'other', status: 'overdue' }),
    debt('4', { branch_id: 'b', status: 'overdue' }),
  ]
  expect(filterDebts(debts, { ...NO_FILTERS, ...filters }, viewer).map(({ id }) => id)).toEqual(ids)
})

test('who owes most stands first, who paid last too, and the search knows name, phone and sum', () => {
  const paid = { remaining_amount: 0, paid_amount: 100, status: 'closed' as const }
  const clients = groupClientDebts([
    debt('Ali', { phone: '+998 90 123 45 67' }),
    debt('Vali', { remaining_amount: 500_000, status: 'overdue' }),
    debt('Soli', { ...paid, last_payment_at: '2026-05-01' }),
    debt('Guli', { ...paid, last_payment_at: '2026-05-03' }),
  ])
  const names = Object.values(divideIntoTabs(sortClients(clients))).map((tab) => tab.map(({ client_name }) => client_name).join())
  expect(names).toEqual(['Vali,Ali', 'Vali', '', 'Ali', 'Guli,Soli'])
  const found = ['ALI', '90 123', '50000', '901234567'].map((text) =>
    findClients(clients, text)
      .map(({ client_name }) => client_name)
      .join(),
  )
  expect(found).toEqual(['Ali,Vali', 'Ali', 'Vali', 'Ali'])
})

test('a repayment counts in the month of its day', () => {
  const payment = (amount: number, payment_date: string, debt_id = '1') =>
    ({ amount, payment_date, debt_id, created_at: '2026-05-01T10:00:00Z' }) as ClientDebtPayment
  const payments = [payment(1, '2026-05-01'), payment(2, '2026-04-30'), payment(4, ''), payment(8, '2026-05-02', 'hidden')]
  expect(collectedThisMonth(payments, [debt('1')], '2026-05-20')).toBe(5)
})
