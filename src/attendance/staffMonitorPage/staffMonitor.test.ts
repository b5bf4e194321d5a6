import { expect, test } from 'vitest'
import { UNKNOWN_TERMS, USUAL_TERMS, type WorkTerms } from '../workTerms'
import { buildStaffRows, type StaffStatus } from './staffMonitor'

const at = (time: string) => (time ? `2026-09-10T${time}:00+05:00` : null)
type Session = StaffStatus['sessions'][number]

function rowOf(
  sessions: [came: string, left: string][],
  sales: { user_id: string; branch_id: string }[] = [],
  terms: Partial<WorkTerms> = {},
) {
  const status = {
    days: { from: '2026-09-10', to: '2026-09-10' },
    staff: [{ id: 'p', user_id: 'u', ism: 'Madina', branch_id: 'b', terms: { ...USUAL_TERMS, ...terms } }],
    branches: [{ id: 'b', nom: 'Chilonzor' }],
    sessions: sessions.map(([came, left]) => ({ user_id: 'u', keldim_vaqt: at(came), ketdim_vaqt: at(left), status: 'normal' }) as Session),
    sales,
  } as unknown as StaffStatus
  return buildStaffRows(status, new Date('2026-09-10T18:00:00+05:00'))[0]
}

test.each([
  ['08:50', 'kelgan', 0],
  ['09:15', 'kelgan', 0],
  ['09:16', 'kech_qoldi', 16],
])('who comes at %s is %s', (came, attendance_status, late_minutes) => {
  expect(rowOf([[came, '17:00']])).toMatchObject({ attendance_status, late_minutes })
})

test('only who should have come is missed', () => {
  const absence = (terms: Partial<WorkTerms>) => rowOf([], [], terms)?.attendance_status
  expect(absence({ free: { '2026-09-10': 'leave' } })).toBe('leave')
  expect(absence({ workStart: '20:00' })).toBe('future')
  expect(absence(UNKNOWN_TERMS)).toBe('before')
})

test('the first session tells the arrival, the last one the departure, and all make the hours', () => {
  const open = rowOf([
    ['08:55', '13:00'],
    ['14:00', ''],
  ])
  expect(open).toMatchObject({ arrival_time: '08:55', ketdim_time: undefined, work_minutes: 485, report_status: 'yopmadi' })
  expect(open?.open_session?.keldim_vaqt).toBe(at('14:00'))
  expect(rowOf([], [{ user_id: 'u', branch_id: 'b' }])).toMatchObject({
    attendance_status: 'kelmadi',
    work_minutes: 0,
    report_status: 'yopdi',
  })
  expect(rowOf([['00:00', '20:00']])).toMatchObject({ work_minutes: 1080, is_suspicious: true })
})

test("nobody owes the branch's sale that a colleague has entered", () => {
  const day: [string, string][] = [['08:55', '17:30']]
  expect(rowOf(day)).toMatchObject({ report_status: 'yopmadi', owes_report: true })
  expect(rowOf(day, [{ user_id: 'colleague', branch_id: 'b' }])).toMatchObject({ report_status: 'yopmadi', owes_report: false })
})
