import { type DateRange, formatDateDmy, joinDays } from '#/core/days'
import { createReport, type ReportColumn } from '#/core/files/workbook'
import { tashkentDate, tashkentTime } from '#/core/tashkent'
import { attendanceStatusLabel, attendanceSummaryCounts, reentrySessionIds } from '../attendanceStatus'
import { dailyWorkSummary, formatHoursMinutes, minutesBySession, toHours } from '../workHours'
import { type HistorySession, staffNames } from './attendanceQueries'

type AttendanceExport = {
  range: DateRange
  branch?: { nom: string }
  exportedBy?: string
  sessions: readonly HistorySession[]
}

const DAY_COLUMNS: ReportColumn[] = [
  { header: 'Xodim', width: 22 },
  { header: 'Sana', width: 13 },
  { header: 'Jami soat (haqiqiy)', type: 'moneyDec', width: 18 },
  { header: 'Hisobda (max 18s)', type: 'moneyDec', width: 18 },
  { header: 'Seanslar', type: 'int', width: 11 },
  { header: 'Baho', type: 'status', width: 15 },
  { header: 'Sabab', type: 'note' },
]

/** What the attendance page shows of a period: every session, the hours of each day, and the days that cannot be true. */
export function exportAttendanceExcel({ range, branch, exportedBy, sessions }: AttendanceExport): Promise<string | null> {
  const report = createReport({ title: 'DAVOMAT HISOBOTI', period: joinDays(range), branchName: branch?.nom, exportedBy })
  const { keldi, kechikdi, autoKetdi } = attendanceSummaryCounts(sessions)
  const returns = reentrySessionIds(sessions)
  const minutes = minutesBySession(sessions)
  report.addSheet({
    name: 'Davomat',
    kpis: [
      { label: 'Yozuvlar', value: sessions.length, type: 'int', tone: 'info' },
      { label: 'Kelgan xodim', value: keldi, type: 'int', tone: 'good' },
      { label: 'Kechikkan', value: kechikdi, type: 'int' },
      { label: 'Avto ketdi', value: autoKetdi, type: 'int', tone: 'bad' },
    ],
    columns: [
      { header: 'Xodim', width: 22 },
      { header: 'Sana', width: 13 },
      { header: 'Keldi', width: 10 },
      { header: 'Ketdi', width: 10 },
      { header: 'Ish soati', width: 12 },
      { header: 'Status', type: 'status', width: 16 },
    ],
    rows: sessions.map((session) => {
      const { profiles, keldim_vaqt, ketdim_vaqt, terms } = session
      return [
        profiles?.ism || '—',
        formatDateDmy(tashkentDate(keldim_vaqt)),
        tashkentTime(keldim_vaqt),
        ketdim_vaqt ? tashkentTime(ketdim_vaqt) : '—',
        ketdim_vaqt ? formatHoursMinutes(minutes.get(session.id) ?? 0) : '—',
        attendanceStatusLabel(session, returns.has(session.id), terms).label,
      ]
    }),
    totals: false,
  })

  const names = staffNames(sessions)
  const days = dailyWorkSummary(sessions)
  const toRow = (day: (typeof days)[number]) => [
    names.get(day.user_id),
    formatDateDmy(day.day),
    toHours(day.totalMinutes),
    toHours(day.creditedMinutes),
    day.segments.length,
    day.isSuspicious ? 'Haqiqiy emas' : 'Normal',
    day.reasons.join('; ') || '—',
  ]
  const suspicious = days.filter((day) => day.isSuspicious)
  const sumHours = (field: 'totalMinutes' | 'creditedMinutes') => toHours(days.reduce((sum, day) => sum + day[field], 0))
  if (days.length > 0) {
    report.addSheet({
      name: 'Kunlik jami',
      title: 'KUNLIK ISH VAQTI JAMI',
      kpis: [
        { label: 'Kunlar', value: days.length, type: 'int', tone: 'info' },
        { label: 'Jami soat', value: sumHours('totalMinutes'), type: 'moneyDec' },
        { label: 'Hisobda soat', value: sumHours('creditedMinutes'), type: 'moneyDec', tone: 'good' },
        { label: 'Shubhali kunlar', value: suspicious.length, type: 'int', tone: 'bad' },
      ],
      columns: DAY_COLUMNS,
      rows: days.map(toRow),
      notes: ['18 soatdan ortiq ish vaqti "Haqiqiy emas" deb belgilanadi va hisobda 18 soat sifatida olinadi.'],
    })
  }
  if (suspicious.length > 0) {
    report.addSheet({
      name: 'Haqiqiy emas',
      title: 'SHUBHALI ISH VAQTI (HAQIQIY EMAS)',
      columns: DAY_COLUMNS,
      rows: suspicious.map(toRow),
      totals: false,
    })
  }
  return report.save('Davomat')
}
