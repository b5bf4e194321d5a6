import { expect, test } from 'vitest'
import type { ClientDebt, ClientDebtPayment } from '../clientDebts'
import { branchRows, computeKpis, dailySeries, dueSoon, employeeRows, inRange, sumByMethod } from './control'

const today = '2026-05-20'
const debt = (entries: Partial<ClientDebt>) =>
  ({
    branch_id: 'a',
    client_name: 'Ali',
    phone: null,
    amount: 100,
    paid_amount: 0,
    remaining_amount: 100,
    status: 'active',
    employee_id: 'x',
    created_at: '2026-05-19T10:00:00+05:00',
    due_date: null,
    ...entries,
  }) as ClientDebt
const payment = (amount: number, created_at: string, payment_method: ClientDebtPayment['payment_method'] = null) =>
  ({ amount, created_at, payment_method }) as ClientDebtPayment

const debts = [
  debt({ status: 'overdue', due_date: '2026-05-01', created_at: '2026-04-01T10:00:00+05:00' }),
  debt({ client_name: 'Vali', amount: 500, paid_amount: 350, remaining_amount: 150, due_date: today, employee_id: 'y' }),
  debt({
    client_name: 'Vali',
    due_date: today,
    paid_amount: 100,
    remaining_amount: 0,
    status: 'closed',
    branch_id: 'b',
    employee_id: null,
  }),
  debt({ due_date: '2026-05-27' }),
  debt({ due_date: '2026-05-28', branch_id: 'b' }),
]
const payments = [
  payment(300, '2026-05-19T12:00:00+05:00', 'karta'),
  payment(50, '2026-05-02T12:00:00+05:00'),
  payment(100, '2026-04-30T12:00'),
]

test('the key figures speak of the whole book', () => {
  expect(computeKpis(debts, payments, today, (id) => `xodim ${id}`)).toEqual({
    totalOutstanding: 450,
    totalDebtors: 3,
    dueToday: 1,
    overdueCount: 1,
    overdue: 100,
    newThisMonth: 800,
    collectedThisMonth: 350,
    largestDebtorName: 'Ali',
    topEmployeeName: 'xodim y',
  })
  expect(computeKpis([], [], today, String)).toMatchObject({ totalOutstanding: 0, largestDebtorName: '—', topEmployeeName: '—' })
  const old = [debt({ source_type: 'imported' })]
  expect(computeKpis(old, [], today, String)).toMatchObject({ totalOutstanding: 100, newThisMonth: 0, topEmployeeName: '—' })
  expect(dailySeries(old, []).days).toEqual([])
})

test('charts have the days and methods that occur, tables who owes most first', () => {
  expect(dailySeries(inRange(debts, 'week', today), inRange(payments, 'month', today))).toEqual({
    days: ['2026-05-02', '2026-05-19'],
    lent: [0, 800],
    collected: [50, 300],
  })
  expect(sumByMethod(payments)).toEqual([
    { name: 'karta', value: 300 },
    { name: 'naxt', value: 150 },
  ])
  expect(employeeRows(debts)).toMatchObject([
    { id: 'x', count: 3, total: 300, remaining: 300, overdue: 100, rate: 0 },
    { id: 'y', count: 1, remaining: 150, rate: 70 },
  ])
  expect(branchRows(debts)).toMatchObject([
    { id: 'a', clients: 2, remaining: 350, rate: 50 },
    { id: 'b', clients: 2, remaining: 100, rate: 50 },
  ])
  expect(dueSoon(debts, today).map((entry) => entry.due_date)).toEqual(['2026-05-27'])
})
