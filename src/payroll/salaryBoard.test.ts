/*
 * Pins down how pay cycles become a salary board: the status of one cycle, the summary of an
 * employee, what is unpaid up to today, and the summary of a month. Dates and "today" are fixed,
 * so the results do not depend on the clock. Most boards come from one helper, which gives each
 * list of cycles an employee of its own.
 */
import { expect, test } from 'vitest'
import {
  type BoardCycle,
  type BoardEmployee,
  buildSalaryBoard,
  cycleDays,
  cycleLabel,
  salaryCycleStatus,
  salaryMonthSummary,
  unpaidSoFar,
} from './salaryBoard'

/**
 * Falls inside the May cycle, so March and April have ended and May is still running.
 */
const today = '2026-05-10'

// Half a unit missing still counts as full, though it is reported as remaining, while 500 missing
// is partial. A fine larger than the salary leaves nothing due, so the 10 that were paid are
// overpaid.
test.each([
  ['nothing paid', { base: 1_000_000 }, 'unpaid', 1_000_000, 0],
  ['a little is missing', { base: 1_000_000, gross: 999_500 }, 'partial', 500, 0],
  ['only a rounding', { base: 1_000_000, gross: '999999.5' }, 'full', 0.5, 0],
  ['too much', { base: 1_000_000, gross: 1_000_300 }, 'full', 0, 300],
  ['a fine eats the salary', { base: 100, jarima: 200, gross: 10 }, 'full', 0, 10],
  ['said to be paid', { base: 100, marked_paid: true }, 'marked', 0, 0],
  ['no salary is set', { base: null, gross: 10 }, 'nobase', 0, 0],
])('a cycle of which %s', (_, cycle, status, remaining, overpaid) => {
  expect(salaryCycleStatus({ start: '2026-04-01', end: '2026-04-30', ...cycle }, today)).toMatchObject({ status, remaining, overpaid })
})

// The first cycle ends today and is still current, not ended. The second lies in the future and is
// neither. The day rate leaves the fine out: 300 / 30 is 10, where 270 / 30 would be 9.
test.each([
  ['2026-04-11', '2026-05-10', 'cycle30', { ended: false, current: true, length: 30, dayRate: 10 }, '3-davr · 11.04–10.05.2026'],
  ['2028-02-01', '2028-02-29', 'month', { ended: false, current: false, length: 29, dayRate: 300 / 29 }, 'Fevral 2028'],
] as const)('the days of the cycle from %s to %s', (start, end, kind, state, label) => {
  const cycle = { start, end, kind, cycle_no: 3, base: 300, jarima: 30 }
  expect(salaryCycleStatus(cycle, today)).toMatchObject(state)
  expect(cycleLabel(cycle)).toBe(label)
  expect([cycleDays(cycle).length, cycleDays(cycle).at(-1)]).toEqual([state.length, end])
})

const march = { start: '2026-03-01', end: '2026-03-31' }
const april = { start: '2026-04-01', end: '2026-04-30' }
const may = { start: '2026-05-01', end: '2026-05-31' }

/** A board with one employee for each list of cycles. */
const boardOf = (...employees: Partial<BoardCycle>[][]) =>
  buildSalaryBoard({
    today,
    employees: employees.map((_, index) => ({ user_id: String(index) }) as never),
    cycles: employees.flatMap((cycles, index) => cycles.map((cycle) => ({ base: 100, ...cycle, user_id: String(index) }) as BoardCycle)),
    loans: [
      { user_id: '0', loan_id: 'old', qoldiq: 300 },
      { user_id: '0', loan_id: 'new', qoldiq: '200' },
    ],
  })

// The last employee has no cycles and gets no row, hence seven results for eight lists.
test('an employee is judged by the cycles that have ended', () => {
  const rows = boardOf(
    [{ ...march, gross: 100 }, { ...april, gross: 40 }, may],
    [{ ...april, gross: 120 }, may],
    [{ ...may, gross: 10 }],
    [may],
    [{ ...march }, { ...april, gross: 1 }],
    [{ ...april, base: 0 }, may],
    [{ ...april, base: 0, gross: 70 }, may],
    [],
  )
  // In the first row April lacks 60 and the running May adds no debt. The fifth owes 100 for March
  // and 99 for April. With only a running cycle, a payment makes the difference between "full" and
  // "current".
  expect(rows.map((row) => [row.status, row.debt, row.unpaidCount, row.totalPaid, row.overpaid])).toEqual([
    ['partial', 60, 1, 140, 0],
    ['full', 0, 0, 120, 20],
    ['full', 0, 0, 10, 0],
    ['current', 0, 0, 0, 0],
    ['unpaid', 199, 2, 1, 0],
    ['nobase', 0, 0, 0, 0],
    ['full', 0, 0, 70, 0],
  ])
  // The cycles are turned round, newest first. The loans add up to 300 + 200, one of them given as
  // a string, and the id is that of the loan listed first.
  expect(rows[0]).toMatchObject({ currentCycle: may, cycles: [may, april, march], loan: 500, loanId: 'old' })
})

test('what ended before somebody had an account is not to be paid now', () => {
  const employee = { user_id: 'a', account_since: '2026-04-30' } as BoardEmployee
  const cycles = [march, april, may].map((cycle) => ({ ...cycle, base: 100, user_id: 'a' }) as BoardCycle)
  const [row] = buildSalaryBoard({ today, employees: [employee], cycles, loans: [] })
  // April ended on the very day the account began and is still owed. March ended before it and is
  // not, yet the debt of 200 contains both.
  expect(row).toMatchObject({ debt: 200, owed: [april] })
  // April's 100 and ten of May's 31 days, 100 / 31 × 10 ≈ 32.
  expect(row && unpaidSoFar(row, today)).toBe(132)
})

test('until today somebody has earned the ended cycles and the days of the running one', () => {
  // At 310 a day is worth 10, so 100 has been earned by today.
  const running = { ...may, base: 310 } // the tenth of its 31 days
  // In order: 60 from April plus 100, then 100 less the 30 paid, then 100 less 200, which stops at
  // 0, and last the whole of April.
  const rows = boardOf([{ ...april, gross: 40 }, running], [{ ...running, gross: 30 }], [{ ...running, gross: 200 }], [april])
  expect(rows.map((row) => unpaidSoFar(row, today))).toEqual([160, 70, 0, 100])
})

test('a month has the cycles that end in it, and the debts of earlier ones', () => {
  const rows = boardOf([march, { ...april, gross: 40 }, may], [{ ...april, marked_paid: true, gross: 7 }], [{ ...april, gross: 100 }])
  // The cycle marked as paid counts among the cycles and the full ones, but neither its salary nor
  // the 7 paid on it enters the sums. That leaves 140 of 200, or 70 percent. The earlier debt is
  // the first employee's March.
  expect(salaryMonthSummary(rows, 2026, 4)).toEqual({
    due: 200,
    paid: 140,
    remaining: 60,
    overpaid: 0,
    marked: 1,
    cycles: 3,
    fullCount: 2,
    percent: 70,
    prevDebt: 100,
    prevDebtUsers: 1,
  })
  // Earlier debt goes by the chosen month and not by today: seen from December, the running May
  // counts too, 100 + 60 + 100 = 260.
  expect(salaryMonthSummary(rows, 2026, 12)).toMatchObject({ cycles: 0, percent: 0, prevDebt: 260, prevDebtUsers: 1 })
  // A month with a cycle but nothing due is complete, whereas the month without cycles above has 0
  // percent.
  expect(salaryMonthSummary(boardOf([{ ...april, base: 0 }]), 2026, 4).percent).toBe(100)
  // Paying 150 of 100 does not lift the share above 100.
  expect(salaryMonthSummary(boardOf([{ ...april, gross: 150 }]), 2026, 4).percent).toBe(100)
})
