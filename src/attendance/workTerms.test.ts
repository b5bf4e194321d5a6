import { expect, test } from 'vitest'
import { workDaysOf } from './workDays'
import { lateMinutes, USUAL_TERMS, workHoursOf, workTermsOf } from './workTerms'

const hours = (start: string, end: string, opens: string, closes: string) =>
  workHoursOf({
    work_start_time: start,
    work_end_time: end,
    branches: { work_start: opens, work_end: closes },
  })

test.each([
  ['that nobody chose, at a branch that opens later', hours('09:00:00', '18:00:00', '10:00:00', '19:00:00'), ['10:00:00', '19:00:00']],
  ['that nobody chose, at a branch that works at night', hours('09:00:00', '18:00:00', '20:00:00', '08:00:00'), ['20:00:00', '23:59']],
  ['that nobody chose, at a branch that opens earlier', hours('09:00:00', '18:00:00', '08:00:00', '17:00:00'), ['09:00:00', '18:00:00']],
  ['of his own', hours('14:00:00', '22:00:00', '10:00:00', '19:00:00'), ['14:00:00', '22:00:00']],
])('hours %s', (_, { workStart, workEnd }, expected) => {
  expect([workStart, workEnd]).toEqual(expected)
})

const person = {
  ...{ user_id: 'u', hired_at: null, created_at: '2026-05-04T20:00:00Z' },
  ...{ status: 'approved', employee_status: 'active' },
  ...{ work_start_time: '09:00', work_end_time: '18:00', former_hours: [], branches: null },
}

test('nobody is expected before he has an account, or is hired', () => {
  const since = (hired_at: string | null) => workTermsOf({ ...person, hired_at }, []).since
  expect([null, '2025-01-01T09:00:00+05:00', '2026-06-01T09:00:00+05:00'].map(since)).toEqual(['2026-05-05', '2026-05-05', '2026-06-01'])
})

test('who comes on a day off is never late', () => {
  expect(['2026-05-09T09:20+05:00', '2026-05-10T09:20+05:00'].map((moment) => lateMinutes(moment, USUAL_TERMS))).toEqual([20, 0])
})

test('who came was at work, whatever the day was; only a day on which he should have come is an absence', () => {
  const session = (from: string, to: string) => ({ user_id: 'u', keldim_vaqt: `2026-05-${from}+05:00`, ketdim_vaqt: `2026-05-${to}+05:00` })
  const sessions = [session('04T09:10', '04T18:00'), session('05T09:20', '05T18:00'), session('06T20:00', '07T08:00')]
  const terms = { ...USUAL_TERMS, since: '2026-05-02', leaveDays: ['2026-05-05', '2026-05-08'] }
  const days = workDaysOf(sessions, { from: '2026-05-01', to: '2026-05-12' }, terms, new Date('2026-05-11T12:00+05:00'))
  expect(days.map(({ state }) => state)).toEqual([
    'before',
    'absent',
    'rest',
    'worked',
    'worked',
    'late',
    'worked',
    'leave',
    'absent',
    'rest',
    'absent',
    'future',
  ])
  expect(days[5]).toMatchObject({ checkIn: '20:00', checkOut: '08:00', workedMin: 240, lateMin: 660 })
})

test('who moved to a branch that opens earlier, or on other days, was in time and free before', () => {
  const former_hours = [
    { until: '2026-05-13', work_start: '10:00:00', off_days: [3] },
    { until: '2026-05-15', work_start: '08:00:00', off_days: [0] },
  ]
  const terms = workTermsOf({ ...person, former_hours }, [])
  const late = ['12T09:58', '12T10:40', '14T09:58', '16T09:58'].map((moment) => lateMinutes(`2026-05-${moment}+05:00`, terms))
  expect(late).toEqual([0, 40, 58, 58])
  const days = workDaysOf([], { from: '2026-05-12', to: '2026-05-14' }, terms, new Date('2026-05-20T12:00+05:00'))
  expect(days.map(({ state }) => state)).toEqual(['absent', 'rest', 'absent'])
})
