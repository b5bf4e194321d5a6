/*
 * Checks the pure helpers of the payment log: month bounds and choices, grouping by cycle, moving
 * a payment to another day, and correcting its amounts. The tables put edge cases beside ordinary
 * ones, and no backend is needed.
 */
import { expect, it } from 'vitest'
import {
  changesCycle,
  correctAmounts,
  findCorrectionMistake,
  groupByCycle,
  listMonthOptions,
  monthBounds,
  type SalaryLogRow,
} from './paymentLog'

// February 2028 has a leap day. "all" does not form a date, so both bounds stay open.
it.each([
  ['2026-12', '2026-12-01', '2026-12-31'],
  ['2028-02', '2028-02-01', '2028-02-29'],
  ['all', null, null],
])('the month %s', (month, from, to) => expect(monthBounds(month)).toEqual({ from, to }))

it('fourteen months can be chosen, also on the 31st', () => {
  // Month 2 is March. Taking a month off the 31st directly would give 31 February, which a Date
  // turns into 3 March, and February would be missing.
  const options = listMonthOptions(new Date(2026, 2, 31))
  // "All time", the current month and thirteen before it.
  expect(options).toHaveLength(15)
  expect([options[1], options[2], options[14]]).toEqual([
    { value: '2026-03', label: 'Mart 2026' },
    { value: '2026-02', label: 'Fevral 2026' },
    { value: '2025-02', label: 'Fevral 2025' },
  ])
})

it('payments of one cycle stand together, and so do those of a month without one', () => {
  const cycle = { cycle_id: 'c', cycle_kind: 'cycle30', cycle_start: '2026-01-05', cycle_end: '2026-02-03', cycle_no: 3 }
  const none = { cycle_id: null, cycle_kind: null, cycle_start: null, cycle_end: null, cycle_no: null }
  const row = (jami_maosh: number, period: typeof cycle | typeof none) => ({ oy: 1, yil: 2026, jami_maosh, ...period }) as SalaryLogRow
  // With 1, 2, 4 and 8 each sum tells which rows are in it: 1 + 4 = 5 and 2 + 8 = 10. The groups
  // keep the order in which they first appear.
  const groups = groupByCycle([row(1, none), row(2, cycle), row(4, none), row(8, cycle)])
  expect(groups.map(({ label, sum }) => [label, sum])).toEqual([
    ["Yanvar 2026 (davrga bog'lanmagan)", 5],
    ['3-davr · 05.01–03.02.2026', 10],
  ])
})

// Only the first two rows change the cycle, and the second shows that a payment day long before
// the cycle does not matter. The others fail one condition each: the new day is still inside, the
// advance is for certain days, it was paid after the cycle, or it is a wage.
it.each([
  ['avans', '2026-01-20', null, '2026-02-04', true],
  ['avans', '2025-01-20', null, '2026-02-04', true],
  ['avans', '2026-01-20', null, '2026-01-21', false],
  ['avans', '2026-01-20', 3, '2026-02-04', false],
  ['avans', '2026-02-04', null, '2026-02-05', false],
  ['oylik', '2026-01-20', null, '2026-02-04', false],
])('an %s of %s for %s days that moves to %s changes its cycle: %s', (payment_type, pay_date, days_count, day, changes) => {
  const cycle = { cycle_start: '2026-01-05', cycle_end: '2026-02-03' }
  expect(changesCycle({ ...cycle, payment_type, pay_date, days_count } as SalaryLogRow, day)).toBe(changes)
})

// The third row is 800 + 1100 − 1000 + 200 − 100 = 1000. The last one would come to −200 and stops
// at 0.
it.each([
  [{}, 800],
  [{ jami_maosh: '1100' }, 900],
  [{ jami_maosh: '1100', loan_deduction: '100' }, 1000],
  [{ jami_maosh: '1100', paid_amount: '800' }, 800],
  [{ jami_maosh: '' }, 0],
])('of 1000 less 200, corrected by %j, %s are handed out', (typed, paid_amount) => {
  const stored = { jami_maosh: 1000, loan_deduction: 200, paid_amount: 800, bonus: 0, jarima: 0 }
  expect(correctAmounts(stored, typed)).toMatchObject({ paid_amount })
})

it('all of a payment can be withheld, and no more', () => {
  const amounts = { jami_maosh: 500, paid_amount: 0, bonus: 0, jarima: 0 }
  expect(findCorrectionMistake({ ...amounts, loan_deduction: 500 })).toBe('')
  expect(findCorrectionMistake({ ...amounts, loan_deduction: 501 })).toBe('Qarz ushlash jami maoshdan oshib ketdi')
})
