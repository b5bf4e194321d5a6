import { expect, test } from 'vitest'
import { buildStaffRows, type StaffStatus } from './staffMonitor'

const at = (time: string) => (time ? `2026-09-10T${time}:00` : null)
type Session = StaffStatus['sessions'][number]

function rowOf(sessions: [came: string, left: string][], branch_id = 'nine', sellers: string[] = [], work_start_time = '09:00:00') {
  const status = {
    staff: [{ id: 'p', user_id: 'u', ism: 'Madina', branch_id, work_start_time }],
    branches: [
      { id: 'nine', nom: 'Chilonzor', work_start: '09:00:00' },
      { id: 'early', nom: 'Sergeli', work_start: '08:30:00' },
    ],
    sessions: sessions.map(([came, left]) => ({ user_id: 'u', keldim_vaqt: at(came), ketdim_vaqt: at(left), status: 'normal' }) as Session),
    sellers,
  } as StaffStatus
  return buildStaffRows(status, new Date('2026-09-10T18:00:00'))[0]
}

test.each([
  ['08:50', 'nine', 'kelgan', 0],
  ['09:15', 'nine', 'kelgan', 15],
  ['09:16', 'nine', 'kech_qoldi', 16],
  ['08:46', 'early', 'kech_qoldi', 16],
  ['09:16', 'a closed branch', 'kech_qoldi', 16],
])('who comes at %s to %s is %s', (came, branch, attendance_status, late_minutes) => {
  expect(rowOf([[came, '17:00']], branch)).toMatchObject({ attendance_status, late_minutes })
})

test('the second shift is measured by its own start', () => {
  expect(rowOf([['12:10', '20:00']], 'early', [], '12:00:00')).toMatchObject({ attendance_status: 'kelgan', late_minutes: 10 })
})

test('the first session tells the arrival, the last one the departure, and all make the hours', () => {
  const open = rowOf([
    ['08:55', '13:00'],
    ['14:00', ''],
  ])
  expect(open).toMatchObject({ arrival_time: '08:55', ketdim_time: undefined, work_minutes: 485, report_status: 'yopmadi' })
  expect(open?.open_session?.keldim_vaqt).toBe(at('14:00'))
  expect(rowOf([], 'nine', ['u'])).toMatchObject({ attendance_status: 'kelmadi', work_minutes: 0, report_status: 'yopdi' })
  expect(rowOf([['00:00', '20:00']])).toMatchObject({ work_minutes: 1080, is_suspicious: true })
})
