import { expect, test, vi } from 'vitest'
import type { ReportMeta, ReportSheet } from '#/core/files/workbook'
import { USUAL_TERMS } from '../workTerms'
import type { HistorySession } from './attendanceQueries'
import { exportAttendanceExcel } from './exportAttendance'

const sheets: ReportSheet[] = []
const metas: ReportMeta[] = []
vi.mock('#/core/files/workbook', () => ({
  createReport: (meta: ReportMeta) => {
    metas.push(meta)
    return { addSheet: (sheet: ReportSheet) => sheets.push(sheet), save: async (name: string) => name }
  },
}))

const session = (id: string, came: string, left: string) =>
  ({
    id,
    user_id: id,
    keldim_vaqt: `${came}+05:00`,
    ketdim_vaqt: `${left}+05:00`,
    status: 'normal',
    profiles: { ism: 'Madina' },
    terms: USUAL_TERMS,
  }) as HistorySession

test('the workbook has a sheet for the sessions, one for the days, and one for the days that cannot be true', async () => {
  const day = { from: '2026-09-10', to: '2026-09-10' }
  const late = session('a', '2026-09-10T09:16:00', '2026-09-10T18:00:00')
  const endless = session('b', '2026-09-10T01:00:00', '2026-09-10T21:50:00')
  await exportAttendanceExcel({ range: day, sessions: [late, endless] })
  const [sessions, days, suspicious] = sheets.splice(0)
  expect(metas[0]).toMatchObject({ period: '2026-09-10', branchName: undefined })
  expect(sessions?.rows[0]).toEqual(['Madina', '10.09.2026', '09:16', '18:00', '8s 44d', 'Kechikdi'])
  expect(sessions?.kpis?.map(({ value }) => value)).toEqual([2, 2, 1, 0])
  expect(days?.kpis?.map(({ value }) => value)).toEqual([2, 29.57, 26.73, 1])
  expect(suspicious?.rows).toEqual([['Madina', '10.09.2026', 20.83, 18, 1, 'Haqiqiy emas', 'Kunlik jami 20s 50d — 18 soatdan ortiq']])

  await exportAttendanceExcel({ range: { ...day, from: '2026-09-01' }, sessions: [] })
  expect([metas[1]?.period, sheets.map(({ name }) => name)]).toEqual(['2026-09-01 — 2026-09-10', ['Davomat']])
})
