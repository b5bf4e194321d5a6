import { expect, test } from 'vitest'
import { employeeProfileFigures, NO_RECORDS } from './profileFigures'

const session = (day: string, from: string, to: string | null) => ({
  user_id: 'ali',
  keldim_vaqt: new Date(`${day}T${from}`).toISOString(),
  ketdim_vaqt: to && new Date(`${day}T${to}`).toISOString(),
})
const figuresAt = (now: string, records: Partial<typeof NO_RECORDS>) =>
  employeeProfileFigures('09:00:00', { ...NO_RECORDS, ...records }, new Date(now))

test('who left and came back worked one day, and was late once', () => {
  const sessions = [session('2026-05-10', '13:00', '18:00'), session('2026-05-10', '09:10', '12:00')]
  const { today, month } = figuresAt('2026-05-10T20:00', { sessions })
  expect(today).toEqual({ minutes: 470, checkIn: '09:10', checkOut: '18:00', lateMin: 10 })
  expect(month).toMatchObject({ worked: 1, absent: 9, late: 1, totalMin: 470, avgMin: 470 })
  const isBack = figuresAt('2026-05-10T19:00', { sessions: [...sessions, session('2026-05-10', '18:30', null)] })
  expect(isBack.today).toMatchObject({ minutes: 500, checkOut: '' })
})

test.each([
  ['09:00:59', 0],
  ['09:01:00', 1],
])('who comes at %s is %s minutes late', (time, lateMin) => {
  expect(figuresAt('2026-05-10T20:00', { sessions: [session('2026-05-10', time, '18:00')] })).toMatchObject({
    today: { lateMin },
    month: { late: lateMin },
  })
})

test('the year counts all its days until today, and money goes by the day on which it was paid', () => {
  const lastYear = Array.from({ length: 12 }, (_, i) => `2025-${String(12 - i).padStart(2, '0')}-05`)
  const payments = ['2026-02-01', '2026-02-01', '2026-01-31', ...lastYear].map((payment_date) => {
    return { payment_date, paid_amount: 100, bonus: 10, jarima: 1 }
  })
  const { year, month, paidByMonth } = figuresAt('2026-02-01T08:00', { sessions: [session('2026-01-05', '08:00', '17:00')], payments })
  expect([year.worked, year.absent, month.worked, month.absent]).toEqual([1, 30, 0, 0]) // the hours of today have not begun
  expect([month.paid, year.paid, year.bonus, year.penalty]).toEqual([200, 300, 30, 3])
  expect(paidByMonth.map(({ label }) => label)).toHaveLength(12)
  expect([paidByMonth[0], paidByMonth.at(-1)]).toEqual([
    { label: '3/2025', sum: 100 },
    { label: '2/2026', sum: 200 },
  ])
})

test('nobody was absent before he was hired', () => {
  const sessions = [session('2026-05-08', '09:00', '18:00')]
  const absences = (hiredAt: string | null) => {
    const { month, year } = employeeProfileFigures('09:00:00', { ...NO_RECORDS, sessions }, new Date('2026-05-10T20:00'), hiredAt)
    return [month.absent, year.absent]
  }
  expect(absences('2026-05-08T09:00:00+05:00')).toEqual([2, 2])
  expect(absences('2026-04-30T09:00:00+05:00')).toEqual([9, 10])
  expect(absences('2026-06-01T09:00:00+05:00')).toEqual([0, 0])
  expect(absences(null)).toEqual([9, 129])
})

test('a settled loan counts as paid, and an opening debt on its own', () => {
  const loans = [
    { miqdor: 500, qoldiq: 200, status: 'active', debt_source: 'initial' },
    { miqdor: 300, qoldiq: 0, status: 'paid', debt_source: null },
  ] as (typeof NO_RECORDS)['loans']
  expect(figuresAt('2026-05-10T20:00', { loans }).debt).toEqual({ total: 800, initial: 500, system: 300, paid: 600, current: 200 })
})
