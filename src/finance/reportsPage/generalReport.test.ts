import { expect, test } from 'vitest'
import { USUAL_TERMS, type WorkTerms } from '#/attendance/workTerms'
import { newBranch } from '#/core/query/referenceData'
import { attendanceSheet } from './generalReport'
import type { GeneralReportRows } from './generalReportRows'

const person = (user_id: string, branch_id: string, terms: Partial<WorkTerms> = {}) =>
  ({ user_id, ism: user_id, branch_id, terms: { ...USUAL_TERMS, ...terms } }) as GeneralReportRows['staff'][number]
const visit = (keldim_vaqt: string, ketdim_vaqt: string | null, status: string) => ({
  id: keldim_vaqt,
  user_id: 'Ali',
  branch_id: 'b',
  keldim_vaqt,
  ketdim_vaqt,
  status,
})

const rows: GeneralReportRows = {
  own: { sales: [], returns: [], expenses: [], supplierRows: [], payouts: [], srogSales: [] },
  ustama: 20,
  supplierRows: [],
  suppliers: [],
  branches: [{ ...newBranch, id: 'b', nom: 'Chilonzor' }],
  staff: [
    person('Ali', 'b'),
    person('Vali', 'b'),
    person('Guli', 'other'),
    person('Olim', 'c', { workStart: '14:00:00' }),
    person('Zilola', 'b', { free: { '2026-12-01': 'leave', '2026-12-02': 'leave', '2026-12-03': 'leave' } }),
  ],
  attendance: [
    visit('2026-12-01T04:15:59+00:00', '2026-12-01T12:36:00+00:00', 'normal'),
    visit('2026-12-01T13:00:00+00:00', '2026-12-01T14:00:00+00:00', 'normal'),
    visit('2026-12-01T21:00:00+00:00', null, 'normal'),
    { ...visit('2026-12-02T09:05:00+00:00', null, 'normal'), user_id: 'Olim', branch_id: 'c' },
    { ...visit('2026-12-02T04:00:00+00:00', null, 'normal'), user_id: 'Guli' }, // before she moved
    visit('2026-12-03T04:16:00+00:00', '2026-12-03T18:59:00+00:00', 'auto_closed_day_end'),
  ],
}

test('attendance: neither a quarter of an hour nor the way back from lunch is late, and leave is no absence', () => {
  const period = { from: '2026-12-01', to: '2026-12-03' }
  const sheet = attendanceSheet(rows, period, 'b')
  expect(sheet.rows).toEqual([
    ['Ali', 'Chilonzor', '2026-12-01', '09:15', '17:36', 8.35, 'Kelgan'],
    ['Ali', 'Chilonzor', '2026-12-01', '18:00', '19:00', 1, 'Kelgan'],
    ['Ali', 'Chilonzor', '2026-12-02', '02:00', '—', 0, 'Kelgan'],
    ['Ali', 'Chilonzor', '2026-12-03', '09:16', '23:59', 14.72, 'Kech (16 daq) [Kun yakuni]'],
    ['Vali', 'Chilonzor', '2026-12-01', '—', '—', 0, 'Kelmadi'],
    ['Guli', 'Chilonzor', '2026-12-02', '09:00', '—', 0, 'Kelgan'],
    ['Zilola', 'Chilonzor', '2026-12-01', '—', '—', 0, "Ta'tilda"],
  ])
  expect(sheet.kpis?.map(({ value }) => value)).toEqual([4, 1, 1, 5])
  expect(attendanceSheet(rows, period, 'c').rows[0]?.at(-1), 'the second shift begins later').toBe('Kelgan')
})
