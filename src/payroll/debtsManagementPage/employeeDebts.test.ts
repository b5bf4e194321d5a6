import { expect, test } from 'vitest'
import { type DebtPeriod, listDebtEvents } from '../loans/debtHistory'
import type { StaffLoan, StaffRepayment } from './debtQueries'
import {
  filterLoans,
  groupEmployeeDebts,
  NO_FILTERS,
  type RepayTarget,
  rankDebtors,
  repaidToDirector,
  repaymentsWithout,
} from './employeeDebts'

const today = '2026-05-06' // a Wednesday

const loanOf = (id: string, user_id: string, day: string, miqdor: number, qoldiq: number, more: Partial<StaffLoan> = {}) =>
  ({
    id,
    user_id,
    miqdor,
    qoldiq,
    created_at: `${day}T07:00:00Z`,
    smena_sana: day,
    status: qoldiq ? 'active' : 'paid',
    ...more,
  }) as StaffLoan
const repaymentOf = (id: string, user_id: string, created_at: string, payment_date: string, amount: number) =>
  ({ id, user_id, created_at, payment_date, amount, note: null }) as StaffRepayment

const loans = [
  loanOf('ali new', 'ali', '2026-05-04', 200, 200),
  loanOf('left', 'left', '2026-04-30', 900, 900, { branch_id: 'b' }),
  loanOf('vali', 'vali', '2026-04-01', 50, 0),
  loanOf('ali old', 'ali', '2026-03-01', 300, 0, { debt_source: 'initial' }),
]
const repayments = [
  // Entered after midnight in Tashkent, for a day before.
  repaymentOf('ali pays', 'ali', '2026-05-05T19:30:00Z', '2026-05-03', 300),
  repaymentOf('vali pays', 'vali', '2026-04-11T07:00:00Z', '2026-04-11', 50),
]
const people = new Map([
  ['ali', { ism: 'Ali Valiyev', branch_id: 'a', role: 'xodim' as const }],
  ['vali', { ism: 'Vali', branch_id: 'a', role: 'menejer' as const }],
])

test.each([
  [{}, ['ali new', 'left', 'vali', 'ali old']],
  [{ search: ' VALI' }, ['ali new', 'vali', 'ali old']],
  [{ role: 'xodim' }, ['ali new', 'ali old']],
  [{ status: 'unpaid' }, ['ali new', 'left']],
  [{ status: 'paid', employee: 'ali' }, ['ali old']],
  [{ branch: 'b' }, ['left']],
])('the filters %j leave %j', (filters, found) => {
  expect(filterLoans(loans, { ...NO_FILTERS, ...filters }, people).map(({ id }) => id)).toEqual(found)
})

const group = (period: DebtPeriod, shown = loans) => groupEmployeeDebts(shown, listDebtEvents(loans, repayments), period, today)

test.each([
  ['all', { left: ['left'], ali: ['ali pays', 'ali new', 'ali old'], vali: ['vali pays', 'vali'] }],
  ['day', { ali: ['ali pays'] }],
  ['week', { ali: ['ali pays', 'ali new'] }],
  ['month', { ali: ['ali pays', 'ali new'] }],
  ['year', { left: ['left'], ali: ['ali pays', 'ali new', 'ali old'], vali: ['vali pays', 'vali'] }],
] as const)('the history of the period "%s", who owes most first', (period, histories) => {
  const groups = group(period)
  expect(groups.map(({ userId, timeline }) => [userId, timeline.map(({ id }) => id)])).toEqual(Object.entries(histories))
  expect(groups.find(({ userId }) => userId === 'ali')).toMatchObject({
    total: 500,
    remaining: 200,
    paid: 300,
    lastLoan: '2026-05-04',
    lastPayment: '2026-05-03',
  })
})

test('a repayment of a loan that the filters hide stays in the history', () => {
  const [ali] = group('all', loans.slice(0, 1))
  expect(ali?.timeline.map(({ id, type }) => [id, type])).toEqual([
    ['ali pays', 'payment'],
    ['ali new', 'loan'],
  ])
})

test('who stands out', () => {
  const { owing, borrowing, quickest, closedCount } = rankDebtors(group('all'))
  expect([owing, borrowing].map((top) => top.map(({ userId }) => userId))).toEqual([
    ['left', 'ali', 'vali'],
    ['left', 'ali', 'vali'],
  ])
  expect([quickest, closedCount]).toEqual([[{ userId: 'vali', days: 10 }], 1])
})

test.each([
  ['of the till', {}, { moved: 70, left: 30 }],
  ['the debt of a shortage', { debt_source: 'kamomad' as const }, { moved: 0, left: 0 }],
])('what was repaid of a mistake goes on to his other loans: %s', (_, more, parts) => {
  const mistake = loanOf('mistake', 'ali', '2026-05-05', 500, 400, more)
  const shortage = loanOf('shortage', 'ali', '2026-05-01', 50, 50, { debt_source: 'kamomad' })
  const others = [mistake, shortage, loanOf('other', 'ali', '2026-05-01', 90, 70), loanOf('vali', 'vali', '2026-05-01', 900, 900)]
  expect(repaymentsWithout(mistake, others)).toEqual(parts)
})

test('what was borrowed from the director is paid back to him, after older loans', () => {
  const loan = (qoldiq: number, source: string, day: string) => ({ id: day, qoldiq, source, created_at: `2026-05-${day}T05:00:00Z` })
  const target = { activeLoans: [loan(200, 'director', '04'), loan(100, 'branch', '02')] } as unknown as RepayTarget
  expect([90, 150, 300].map((amount) => repaidToDirector(amount, target))).toEqual([0, 50, 200])
})
