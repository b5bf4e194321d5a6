import { expect, test } from 'vitest'
import {
  type ClientDebt,
  clientCreditLimit,
  describeDue,
  employeeCreditLimit,
  groupClientDebts,
  normalizeUzPhone,
  summarizeClientGroup,
  usedEmployeeCredit,
} from './clientDebts'

const debt = (entries: Partial<ClientDebt>) =>
  ({
    branch_id: 'b',
    client_name: 'Ali Valiyev',
    phone: null,
    amount: 100,
    paid_amount: 0,
    remaining_amount: 100,
    status: 'active',
    source_type: 'new',
    due_date: null,
    last_payment_at: null,
    notes: null,
    address: null,
    ...entries,
  }) as ClientDebt

test('a client is known by the end of his phone number, or else by his name, in each branch for itself', () => {
  const clients = groupClientDebts([
    debt({ phone: '+998 90 123 45 67' }),
    debt({ phone: '90 123-45-67', client_name: 'Vali' }),
    debt({ phone: '+7 999 123 45 67' }),
    debt({ phone: '90 123 45' }),
    debt({ client_name: ' ali valiyev ' }),
    debt({ client_name: 'Ali  Valiyev' }),
    debt({ branch_id: 'c' }),
  ])
  expect(clients.map((client) => [client.gid, client.client_name, client.debts.length])).toEqual([
    ['b|p:998901234567', 'Ali Valiyev', 2],
    ['b|p:998991234567', 'Ali Valiyev', 1],
    ['b|n:ali valiyev', 'Ali Valiyev', 2],
    ['b|n:ali  valiyev', 'Ali  Valiyev', 1],
    ['c|n:ali valiyev', 'Ali Valiyev', 1],
  ])
})

const repaid = { paid_amount: 100, remaining_amount: 0 }

test.each<[string, Partial<ClientDebt>[], string]>([
  ['the worst open debt counts', [{ status: 'active' }, { status: 'overdue' }, { status: 'due_today' }], 'overdue'],
  ['a repaid one does not', [{ status: 'active' }, { ...repaid, status: 'overdue' }], 'active'],
  ['who owes nothing has paid', [{ ...repaid, status: 'closed' }], 'paid'],
  ['who owes has not, although it is collected', [{ status: 'collection' }, { ...repaid, status: 'paid' }], 'collection'],
])('%s', (_, debts, status) => {
  expect(groupClientDebts(debts.map(debt))[0]?.status).toBe(status)
})

test('a client has the sums of all his debts and the dates of the open ones, and a message speaks of what is open', () => {
  const [client] = groupClientDebts([
    debt({ amount: 300, paid_amount: 100, remaining_amount: 200, due_date: '2026-05-09', created_at: '2026-05-02', notes: ' insulin ' }),
    debt({ amount: 50, remaining_amount: 50, due_date: '2026-05-07', created_at: '2026-05-01', notes: 'insulin', address: 'Chilonzor' }),
    debt({ ...repaid, due_date: '2026-01-01', created_at: '2026-01-01', last_payment_at: '2026-04-01', notes: 'eski' }),
  ])
  expect(client).toMatchObject({ total: 450, paid: 200, remaining: 250, nearestDue: '2026-05-07', lastPaymentAt: '2026-04-01' })
  expect(client).toMatchObject({ address: 'Chilonzor', notes: ' insulin ' })
  expect(client && summarizeClientGroup(client)).toMatchObject({ total: 350, paid: 100, remaining: 250, debtCount: 2, note: 'insulin' })

  const [former] = groupClientDebts([debt(repaid), debt(repaid)])
  expect(former && summarizeClientGroup(former)).toMatchObject({ total: 200, paid: 200, remaining: 0, debtCount: 2, note: null })
})

test.each([
  ['2026-02-26', 1, '3 kun kechikdi', 'bad'],
  ['2026-03-01', 1, 'Bugun muddat', 'warn'],
  ['2026-03-04', 1, '3 kun qoldi', 'warn'],
  ['2026-03-05', 1, '4 kun qoldi', 'ok'],
  ['2026-02-26', 0, 'Yopilgan', 'done'],
])('due on %s with %i left: %s', (due, remaining, text, tone) => {
  expect(describeDue(due, remaining, '2026-03-01')).toEqual({ text, tone })
})

test.each([
  ['+998 90 123 45 67', '998901234567'],
  ['90 123 45 67', '998901234567'],
  ['0901234567', null],
  ['', null],
])('a message to "%s" goes to %s', (phone, number) => {
  expect(normalizeUzPhone(phone)).toBe(number)
})

test('limits: a missing or empty one is that of the role, and only new debts that somebody answers for use his up', () => {
  expect([clientCreditLimit({ limit_amount: 0 }), clientCreditLimit({ limit_amount: 7 })]).toEqual([5_000_000, 7])
  expect([employeeCreditLimit({ role: 'menejer', credit_limit: 0 }), employeeCreditLimit(null)]).toEqual([20_000_000, 5_000_000])
  const debts = [{ employee_id: 'me' }, { employee_id: 'me', source_type: 'imported' as const }, { created_by_employee_id: 'me' }]
  expect(usedEmployeeCredit(debts.map(debt), 'me')).toBe(100)
})
