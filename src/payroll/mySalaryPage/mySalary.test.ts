import { expect, it } from 'vitest'
import { cycleProgress, findCurrentCycle, groupAttendanceByDay, insideRadiusMs, viewCycles } from './mySalary'
import type { SalaryRead } from './mySalaryQueries'

const at = (moment: string) => `${moment}:00+05:00`
const session = (id: string, came: string, left?: string) => ({ id, keldim_vaqt: at(came), ketdim_vaqt: left ? at(left) : null })
const hour = 3600_000

it('a night belongs to the day on which it began, and only the first arrival of a day is late', () => {
  const sessions = [
    session('open', '2026-05-04T08:55'),
    session('second', '2026-05-03T22:00', '2026-05-04T02:00'),
    session('first', '2026-05-03T09:07', '2026-05-03T10:07'),
  ]
  const days = groupAttendanceByDay(sessions, Date.parse(at('2026-05-04T09:55')), '09:00:00')
  expect(days.map(({ date, totalMs, open, lateMin }) => [date, totalMs / hour, open, lateMin])).toEqual([
    ['2026-05-03', 5, false, 7],
    ['2026-05-04', 1, true, 0],
  ])
})

it('a silence of more than ten minutes adds nothing to the time in the area', () => {
  const logs = ['10:25', '10:00', '10:09', '10:30'].map((clock) => ({
    created_at: at(`2026-05-03T${clock}`),
    is_inside_radius: clock !== '10:25',
  }))
  expect(insideRadiusMs(logs)).toBe(9 * 60_000)
})

const read = (start: string, end: string, more: Partial<SalaryRead> = {}): SalaryRead => ({
  cycles: [{ id: 'c', cycle_no: 1, cycle_start: start, cycle_end: end, base_salary: 3_100_000, marked_paid: false, kind: 'month' }],
  payments: [],
  bonuses: [],
  sessions: [],
  workStart: '09:00',
  accountSince: start,
  ...more,
})
const worked = (...dates: string[]) =>
  groupAttendanceByDay(
    dates.map((date) => session(date, `${date}T09:00`, `${date}T18:00`)),
    0,
    '09:00',
  )

it.each([
  { name: 'today before he has come', today: '2026-05-10', days: ['2026-05-01', '2026-05-02'], expected: [10, 7, 1_000_000] },
  { name: 'today after he has come', today: '2026-05-10', days: ['2026-05-01', '2026-05-10'], expected: [10, 8, 1_000_000] },
  { name: 'the 31st', today: '2026-05-31', days: ['2026-05-31'], expected: [30, 29, 3_000_000] },
  { name: 'after the end', today: '2026-06-02', days: ['2026-05-01'], expected: [30, 29, 3_000_000] },
  { name: 'before the start', today: '2026-04-30', days: [], expected: [0, 0, 0] },
])('days gone, missed and earned: $name', ({ today, days, expected }) => {
  const attended = worked(...days)
  const cycle = findCurrentCycle(viewCycles(read('2026-05-01', '2026-05-31'), attended, today), today)
  const { elapsed, missed, earned } = cycleProgress(cycle ?? expect.fail(), attended, today)
  expect([elapsed, missed, earned]).toEqual(expected)
})

it('a bonus belongs to the cycle of its day in Tashkent, and leaves what is due alone', () => {
  const bonuses = [
    { amount: 150_000, created_at: '2026-05-31T18:59:00Z' },
    { amount: 70_000, created_at: '2026-05-31T19:30:00Z' },
  ]
  const payment = { paid_amount: 900_000, jarima: 100_000, loan_deduction: 100_000, payment_type: 'avans' as const }
  const payments = [{ ...payment, id: 'p', cycle_id: 'c', jami_maosh: 1_000_000, created_at: at('2026-05-20T10:00') }]
  const [cycle] = viewCycles(read('2026-05-01', '2026-05-31', { bonuses, payments }), [], '2026-05-31')
  expect(cycle).toMatchObject({ bonus: 150_000, ushlanma: 100_000, paid: 1_000_000, remaining: 2_000_000, status: 'partial' })
})
