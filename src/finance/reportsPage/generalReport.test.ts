import { expect, test } from 'vitest'
import { attendanceSheet } from './generalReport'
import type { GeneralReportRows } from './generalReportRows'

const person = (user_id: string, branch_id: string, work_start_time = '09:00:00') =>
  ({ user_id, ism: user_id, branch_id, work_start_time, role: 'xodim', archived_at: null }) as const
const visit = (keldim_vaqt: string, ketdim_vaqt: string | null, status: string) => ({ user_id: 'Ali', keldim_vaqt, ketdim_vaqt, status })

const rows: GeneralReportRows = {
  own: { sales: [], returns: [], expenses: [], supplierRows: [], payouts: [], srogSales: [] },
  ustama: 20,
  supplierRows: [],
  suppliers: [],
  branches: [{ id: 'b', nom: 'Chilonzor', work_start: '09:00:00' }],
  staff: [person('Ali', 'b'), person('Vali', 'b'), person('Guli', 'other'), person('Olim', 'c', '14:00:00')],
  attendance: [
    visit('2026-12-01T04:15:59+00:00', '2026-12-01T12:36:00+00:00', 'normal'),
    visit('2026-12-01T21:00:00+00:00', null, 'normal'),
    { ...visit('2026-12-02T09:05:00+00:00', null, 'normal'), user_id: 'Olim' },
    visit('2026-12-03T04:16:00+00:00', '2026-12-03T18:59:00+00:00', 'auto_closed_day_end'),
  ],
}

test('attendance goes by the calendar of Tashkent, and a quarter of an hour is not late', () => {
  const sheet = attendanceSheet(rows, '2026-12-01', 'b')
  expect(sheet.rows).toEqual([
    ['Ali', 'Chilonzor', '2026-12-01', '09:15', '17:36', 8.33, 'Kelgan'],
    ['Ali', 'Chilonzor', '2026-12-02', '02:00', '—', 0, 'Kelgan'],
    ['Ali', 'Chilonzor', '2026-12-03', '09:16', '23:59', 14.72, 'Kech (16 daq) [Kun yakuni]'],
    ['Vali', 'Chilonzor', '2026-12-01', '—', '—', 0, 'Kelmadi'],
  ])
  expect(sheet.kpis?.map(({ value }) => value)).toEqual([2, 1, 1, 4])
  expect(attendanceSheet(rows, '2026-12-01', 'c').rows[0]?.at(-1), 'the second shift begins later').toBe('Kelgan')
})
