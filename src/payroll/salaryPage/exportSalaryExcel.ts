import { exportSimpleReport } from '#/core/files/workbook'
import { toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { MONTH_NAMES } from '#/core/ui/calendarNames'
import type { YearMonth } from '#/core/ui/yearMonth'
import { cycleLabel, type MonthSalaryTotals, SALARY_STATUS_LABELS, type SalaryBoardRow } from '../salaryBoard'
import { readWorkedDays } from './boardQuery'

type SalaryExport = { rows: readonly SalaryBoardRow[]; totals: MonthSalaryTotals; month: YearMonth; exportedBy?: string }

/** The cycles that end in the month, and whom earlier ones still owe something. */
export async function exportSalaryExcel({ rows, totals, month: { year, month }, exportedBy }: SalaryExport): Promise<string | null> {
  const monthKey = `${year}-${String(month + 1).padStart(2, '0')}`
  const listed = rows.flatMap(({ emp, cycles }) => cycles.filter(({ end }) => end.startsWith(monthKey)).map((cycle) => ({ ...cycle, emp })))
  const cycles = await readWorkedDays(listed)
  const earlier = rows.flatMap(({ emp, cycles }) =>
    cycles
      .filter(({ end, st }) => end < monthKey && st.remaining > 0)
      .map((cycle) => `Oldingi davrdan qolgan: ${emp.ism}, ${cycleLabel(cycle)} — ${fmtSom(cycle.st.remaining)}`),
  )
  return exportSimpleReport(
    { title: 'OYLIK MAOSH HISOBOTI', period: `${MONTH_NAMES[month]} ${year}`, exportedBy, sheetName: 'Oylik' },
    {
      kpis: [
        { label: "To'lashi kerak", value: totals.due, type: 'money' },
        { label: "To'langan", value: totals.paid, type: 'money', tone: 'good' },
        { label: 'Qoldi', value: totals.remaining, type: 'money', tone: 'bad' },
        { label: 'Bazadan ortiq', value: totals.overpaid, type: 'money', tone: 'info' },
        { label: 'Oldingi davrlardan qolgan', value: totals.prevDebt, type: 'money', tone: 'bad' },
      ],
      columns: [
        { header: 'Xodim', width: 24 },
        { header: 'Filial', width: 18 },
        { header: 'Davr', width: 26 },
        { header: 'Baza', type: 'money' },
        { header: 'Ishlagan kun', type: 'int' },
        { header: "To'langan", type: 'money' },
        { header: 'Qoldi', type: 'money' },
        { header: 'Bazadan ortiq', type: 'money' },
        { header: 'Holat', type: 'status', width: 16 },
      ],
      rows: cycles.map(({ emp, st, ...cycle }) => [
        emp.ism,
        emp.branch_nom ?? '',
        cycleLabel(cycle),
        toAmount(cycle.base),
        cycle.worked_days.length,
        st.paid,
        st.remaining,
        st.overpaid,
        SALARY_STATUS_LABELS[st.status],
      ]),
      notes: earlier,
    },
  )
}
