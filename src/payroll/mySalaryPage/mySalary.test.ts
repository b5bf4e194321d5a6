import { expect, it } from 'vitest'
import { USUAL_TERMS } from '#/attendance/workTerms'
import { cycleProgress, findCurrentCycle, insideRadiusMinutes, sessionsByDay, viewCycles } from './mySalary'
import type { SalaryRead } from './mySalaryQueries'

const at = (moment: string) => `${moment}:00+05:00`
const session = (id: string, came: string, left?: string) => ({
  id,
  user_id: 'u',
  keldim_vaqt: at(came),
  ketdim_vaqt: left ? at(left) : null,
})

it('a night belongs to the cycle of the day on which it began', () => {
  const sessions = [session('night', '2026-05-31T22:00', '2026-06-01T06:00'), session('day', '2026-05-31T09:00', '2026-05-31T12:00')]
  const [cycle] = viewCycles(read('2026-05-01', '2026-05-31'), sessionsByDay(sessions), '2026-06-02')
  expect([cycle?.worked, cycle?.sessions.map(({ id }) => id)]).toEqual([1, ['day', 'night']])
})

it('a silence of more than ten minutes adds nothing to the time in the area', () => {
  const logs = ['10:25', '10:00', '10:09', '10:30'].map((clock) => ({
    created_at: at(`2026-05-03T${clock}`),
    is_inside_radius: clock !== '10:25',
  }))
  expect(insideRadiusMinutes(logs)).toBe(9)
})

const read = (start: string, end: string, more: Partial<SalaryRead> = {}): SalaryRead => ({
  cycles: [{ id: 'c', cycle_no: 1, cycle_start: start, cycle_end: end, base_salary: 3_100_000, marked_paid: false, kind: 'month' }],
  payments: [],
  bonuses: [],
  sessions: [],
  terms: { ...USUAL_TERMS, since: start },
  ...more,
})
it.each([
  { name: 'within the cycle', today: '2026-05-10', expected: [10, 1_000_000] },
  { name: 'the 31st', today: '2026-05-31', expected: [30, 3_000_000] },
  { name: 'after the end', today: '2026-06-02', expected: [30, 3_000_000] },
  { name: 'before the start', today: '2026-04-30', expected: [0, 0] },
])('days gone and earned: $name', ({ today, expected }) => {
  const cycle = findCurrentCycle(viewCycles(read('2026-05-01', '2026-05-31'), new Map(), today), today)
  const { elapsed, earned } = cycleProgress(cycle ?? expect.fail(), today)
  expect([elapsed, earned]).toEqual(expected)
})

it('a bonus belongs to the cycle of its day in Tashkent, and leaves what is due alone', () => {
  const bonuses = [
    { amount: 150_000, created_at: '2026-05-31T18:59:00Z' },
    { amount: 70_000, created_at: '2026-05-31T19:30:00Z' },
  ]
  const payment = { paid_amount: 900_000, jarima: 100_000, loan_deduction: 100_000, payment_type: 'avans' as const }
  const payments = [{ ...payment, id: 'p', cycle_id: 'c', jami_maosh: 1_000_000, created_at: at('2026-05-20T10:00') }]
  const [cycle] = viewCycles(read('2026-05-01', '2026-05-31', { bonuses, payments }), new Map(), '2026-05-31')
  expect(cycle).toMatchObject({ bonus: 150_000, ushlanma: 100_000, paid: 1_000_000, remaining: 2_000_000, status: 'partial' })
})
