import { expect, test } from 'vitest'
import { USUAL_TERMS } from '#/attendance/workTerms'
import { employeeProfileFigures, NO_RECORDS } from './profileFigures'

const session = (day: string, from: string, to: string | null) => ({
  user_id: 'ali',
  keldim_vaqt: `${day}T${from}+05:00`,
  ketdim_vaqt: to && `${day}T${to}+05:00`,
})
const figuresAt = (now: string, records: Partial<typeof NO_RECORDS>) =>
  employeeProfileFigures({ ...NO_RECORDS, terms: USUAL_TERMS, ...records }, new Date(`${now}+05:00`))

test('who left and came back worked one day, and was late once', () => {
  const sessions = [session('2026-05-10', '13:00', '18:00'), session('2026-05-10', '09:20', '12:00')]
  const { today, month } = figuresAt('2026-05-10T20:00', { sessions })
  expect(today).toMatchObject({ workedMin: 460, checkIn: '09:20', checkOut: '18:00', lateMin: 20 })
  expect(month).toMatchObject({ worked: 1, absent: 9, late: 1, totalMin: 460, avgMin: 460 })
  const isBack = figuresAt('2026-05-10T19:00', { sessions: [...sessions, session('2026-05-10', '18:30', null)] })
  expect(isBack.today).toMatchObject({ workedMin: 490, checkOut: '' })
})

test('the year counts all its days until today, and money goes by the day on which it was paid', () => {
  const lastYear = Array.from({ length: 12 }, (_, i) => `2025-${String(12 - i).padStart(2, '0')}-05`)
  const payments = ['2026-02-01', '2026-02-01', '2026-01-31', ...lastYear].map((payment_date) => {
    return { payment_date, paid_amount: 100, bonus: 10, jarima: 1 }
  })
  const sessions = [session('2026-01-05', '08:00', '17:00')]
  const bonuses = ['2026-01-01', '2025-12-31'].map((day) => ({ id: day, note: null, amount: 5, created_at: `${day}T10:00+05:00` }))
  const { year, month, paidByMonth } = figuresAt('2026-02-01T08:00', { sessions, payments, bonuses })
  expect([year.worked, year.absent, month.worked, month.absent]).toEqual([1, 30, 0, 0]) // the hours of today have not begun
  expect([month.paid, year.paid, year.bonus, year.penalty]).toEqual([200, 300, 35, 3])
  expect(paidByMonth.map(({ label }) => label)).toHaveLength(12)
  expect([paidByMonth[0], paidByMonth.at(-1)]).toEqual([
    { label: '3/2025', sum: 100 },
    { label: '2/2026', sum: 200 },
  ])
})

test('neither a day off nor leave is an absence', () => {
  const sessions = [session('2026-05-08', '09:00', '18:00')]
  const terms = { ...USUAL_TERMS, since: '2026-05-05', free: { '2026-05-06': 'leave', '2026-05-10': 'rest' } } as const
  const { month, year } = figuresAt('2026-05-10T20:00', { sessions, terms })
  expect([month.absent, year.absent]).toEqual([3, 3]) // the 5th, the 7th and the 9th
})

test('a settled loan counts as paid, and an opening debt on its own', () => {
  const loans = [
    { miqdor: 500, qoldiq: 200, status: 'active', debt_source: 'initial' },
    { miqdor: 300, qoldiq: 0, status: 'paid', debt_source: null },
  ] as (typeof NO_RECORDS)['loans']
  expect(figuresAt('2026-05-10T20:00', { loans }).debt).toEqual({ total: 800, initial: 500, system: 300, paid: 600, current: 200 })
})
