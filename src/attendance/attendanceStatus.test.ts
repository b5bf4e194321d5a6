import { expect, test } from 'vitest'
import {
  type AttendanceSession,
  attendanceStatusLabel,
  attendanceSummaryCounts,
  formatClockHms,
  groupSessionsByUserDay,
  isLateDay,
  reentrySessionIds,
} from './attendanceStatus'
import { USUAL_TERMS } from './workTerms'

const at = (time: string) => new Date(`2026-05-04T${time}+05:00`).toISOString()
const hours = (workStart: string, workEnd: string) => ({ ...USUAL_TERMS, workStart, workEnd })
const session = (entries: Partial<AttendanceSession>): AttendanceSession => ({
  id: 'a',
  user_id: 'ali',
  keldim_vaqt: at('09:00:00'),
  ketdim_vaqt: at('18:00:00'),
  status: 'normal',
  ...entries,
})

test.each([
  ['09:15:59', 'Tugallandi'],
  ['09:16:00', 'Kechikdi'],
])('who comes at %s to work at nine: %s', (time, label) => {
  expect(attendanceStatusLabel(session({ keldim_vaqt: at(time) })).label).toBe(label)
})

test.each([
  [{ keldim_vaqt: at('18:00:00') }, true, 'Overtime'],
  [{ keldim_vaqt: at('17:59:00') }, true, 'Qayta keldi'],
  [{ ketdim_vaqt: null }, true, 'Ishda (qayta keldi)'],
  [{ ketdim_vaqt: null, keldim_vaqt: at('12:00:00') }, false, 'Ishda'],
  [{ status: 'auto_checkout', keldim_vaqt: at('12:00:00') }, false, 'Avto-chiqish'],
])('the session %j (came back: %s) reads "%s"', (entries, isReentry, label) => {
  expect(attendanceStatusLabel(session(entries), isReentry).label).toBe(label)
})

const sessions = [
  // Came back: as texts the two times would sort the other way round.
  session({ id: 'return', keldim_vaqt: '2026-05-04T08:00:00Z', ketdim_vaqt: null }),
  session({ id: 'first', keldim_vaqt: '2026-05-04T09:00:00+05:00', ketdim_vaqt: '2026-05-04T12:00:00+05:00' }),
  session({ id: 'past midnight', keldim_vaqt: '2026-05-04T19:00:00Z', ketdim_vaqt: '2026-05-04T20:00:00Z' }),
  session({
    id: 'other',
    user_id: 'vali',
    keldim_vaqt: '2026-05-04T06:00:00Z',
    ketdim_vaqt: '2026-05-04T07:00:00Z',
    status: 'out_of_zone',
  }),
]

test('sessions belong to the day in Tashkent on which they began', () => {
  expect([...reentrySessionIds(sessions)]).toEqual(['return'])
  const groups = groupSessionsByUserDay(sessions, new Date('2026-05-04T10:00:00Z'))
  expect(groups.map(({ key, first, last, open, minutes }) => [key, first.id, last.id, open, minutes / 60])).toEqual([
    ['ali|2026-05-05', 'past midnight', 'past midnight', false, 1],
    ['ali|2026-05-04', 'first', 'return', true, 3 + 2],
    ['vali|2026-05-04', 'other', 'other', false, 1],
  ])
})

test('only who comes late the first time of a day counts as late', () => {
  const day = [
    session({ id: 'late', keldim_vaqt: at('10:00:00'), ketdim_vaqt: at('12:00:00') }),
    session({ id: 'back', keldim_vaqt: at('13:00:00') }),
    session({ id: 'left', user_id: 'vali', keldim_vaqt: at('11:00:00'), status: 'auto_checkout' }),
  ].map((row) => ({ ...row, terms: hours('09:30:00', '13:00:00') }))
  expect(attendanceSummaryCounts(day)).toEqual({ keldi: 2, kechikdi: 2, autoKetdi: 1 })
  expect(groupSessionsByUserDay(day, new Date(0)).map(isLateDay)).toEqual([true, true])
  expect(day[1] && attendanceStatusLabel(day[1], true, day[1].terms).label).toBe('Overtime')
})

test('a running clock shows whole seconds', () => {
  expect([3_725_999, 360_000_000].map(formatClockHms)).toEqual(['01:02:05', '100:00:00'])
})
