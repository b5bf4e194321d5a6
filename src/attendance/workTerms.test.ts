import { expect, test } from 'vitest'
import { workDaysOf } from './workDays'
import { lateMinutes, USUAL_TERMS } from './workTerms'

test.each([
  ['that is an ordinary one', {}, 30],
  ['with a later start than today', { otherHours: { '2026-05-04': { start: '09:20:00', end: '18:00:00' } } }, 0],
  ['off', { free: { '2026-05-04': 'rest' } }, 0],
  ['before he had an account', { since: '2026-05-05' }, 0],
] as const)('half an hour after the usual start on a day %s', (_, terms, late) => {
  expect(lateMinutes('2026-05-04T09:30+05:00', { ...USUAL_TERMS, ...terms })).toBe(late)
})

test('who came was at work, whatever the day was; only a day on which he should have come is an absence', () => {
  const session = (from: string, to: string) => ({ user_id: 'u', keldim_vaqt: `2026-05-${from}+05:00`, ketdim_vaqt: `2026-05-${to}+05:00` })
  const sessions = [session('04T09:10', '04T18:00'), session('05T09:20', '05T18:00'), session('06T20:00', '07T08:00')]
  const free = { '2026-05-03': 'rest', '2026-05-05': 'leave', '2026-05-08': 'leave', '2026-05-10': 'rest' } as const
  const terms = { ...USUAL_TERMS, since: '2026-05-02', free }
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
