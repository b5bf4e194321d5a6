import { type DateRange, joinDays } from '#/core/days'
import { exportSimpleReport } from '#/core/files/workbook'
import { toHours } from '../workHours'
import { ABSENCES } from '../workTerms'
import type { StaffMonitorRow } from './staffMonitor'

function describeArrival({ attendance_status, late_minutes }: StaffMonitorRow): string {
  if (attendance_status === 'kech_qoldi') return `Kech (${late_minutes} daq)`
  if (attendance_status === 'kelgan') return 'Kelgan'
  return attendance_status === 'kelmadi' ? 'Kelmadi' : ABSENCES[attendance_status].label
}

/** The rows as the screen shows them. */
export function exportStaffMonitorExcel(rows: readonly StaffMonitorRow[], range: DateRange): Promise<string | null> {
  const count = (test: (row: StaffMonitorRow) => boolean) => rows.filter(test).length
  return exportSimpleReport(
    { title: 'XODIMLAR NAZORATI', period: joinDays(range), sheetName: 'Nazorat' },
    {
      kpis: [
        { label: 'Xodimlar', value: rows.length, type: 'int', tone: 'info' },
        { label: 'Kelgan', value: count((row) => row.attendance_status === 'kelgan'), type: 'int', tone: 'good' },
        { label: 'Kech qolgan', value: count((row) => row.attendance_status === 'kech_qoldi'), type: 'int' },
        { label: 'Haqiqiy emas', value: count((row) => row.is_suspicious), type: 'int', tone: 'bad' },
      ],
      columns: [
        { header: 'Xodim', width: 22 },
        { header: 'Filial', width: 18 },
        { header: 'Holat', type: 'status', width: 16 },
        { header: 'Kelgan vaqt', width: 13 },
        { header: 'Ketgan vaqt', width: 13 },
        { header: 'Ish soati', type: 'moneyDec', width: 12 },
        { header: 'Status', width: 16 },
        { header: 'Haqiqiy emas', type: 'status', width: 15 },
        { header: 'Hisob', type: 'status', width: 12 },
      ],
      rows: rows.map((row) => [
        row.ism,
        row.branch_nom,
        describeArrival(row),
        row.arrival_time ?? '—',
        row.ketdim_time ?? '—',
        toHours(row.work_minutes),
        row.status,
        row.is_suspicious ? 'Haqiqiy emas' : '—',
        row.report_status === 'yopdi' ? 'Yopdi' : 'Yopmadi',
      ]),
      notes: ['18 soatdan ortiq ish vaqti "Haqiqiy emas" deb belgilanadi.'],
    },
  )
}
