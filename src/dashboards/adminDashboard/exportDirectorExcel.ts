import type { DateRange } from '#/core/days'
import { createReport, type ReportKeyValue, type ReportSheet } from '#/core/files/workbook'
import { sumMoney } from '#/core/money'
import { describeIncome, describeTurnover, INCOME_PARTS, NOT_IN_PROFIT } from '#/finance/financeTotals'
import type { BranchComparisonRow, DirectorTotals, RealExpenseGroup } from '../directorAnalysis'

type Figures = {
  days: DateRange
  /** Of figures of one branch. */
  branchName?: string
  totals: DirectorTotals
  rows: readonly BranchComparisonRow[]
  expenseGroups: readonly RealExpenseGroup[]
}

/** The figures of the detailed analysis as they stand on the screen. */
export function exportDirectorExcel({ days, branchName, totals, rows, expenseGroups }: Figures): Promise<string | null> {
  const report = createReport({ title: 'DIREKTOR MOLIYAVIY HISOBOTI', period: `${days.from} — ${days.to}`, branchName })
  report.addSheet(summarySheet(totals, days))
  report.addSheet(branchSheet(rows, days, branchName))
  if (expenseGroups.length > 0) report.addSheet(expenseSheet(expenseGroups))
  return report.save('Direktor-hisobot')
}

function summarySheet(totals: DirectorTotals, { from }: DateRange): ReportSheet {
  const { daromad = 0, totalDebt = 0, xarajat, sofFoyda, jamiSavdo } = totals
  const group = (name: string, values: [label: string, value: number][]) =>
    values.map(([label, value]): ReportKeyValue => ({ group: name, label, value, type: 'money' }))
  return {
    name: 'Umumiy',
    title: "UMUMIY MOLIYAVIY KO'RSATKICHLAR",
    numbered: false,
    columns: [],
    rows: [],
    kpis: [
      { label: 'Daromad', value: daromad, tone: 'good' },
      { label: 'Sof xarajat', value: xarajat, tone: 'bad' },
      { label: 'Sof foyda', value: sofFoyda, tone: sofFoyda >= 0 ? 'good' : 'bad' },
      { label: 'Jami aylanma', value: jamiSavdo, tone: 'info' },
    ],
    keyValues: [
      ...group('Tushumlar', [
        ['Bank naqt puli', totals.naxt],
        ['Humo', totals.humo],
        ['UzCard', totals.uzkard],
        ['Click', totals.click],
        ['Qora kassa', totals.qoraKassa],
        ['Ikkinchi kassa', totals.uygaPul],
        ['Daromad (jami)', daromad],
      ]),
      ...group('Chiqimlar', [
        ['Sof xarajat', xarajat],
        ["Distribyutorga to'lov", totals.supplierPayments],
        ['Shifokor bonusi', totals.doctorBonus],
        ['Xodim qarzi', totals.loan],
        ['Maoshlar', totals.salary],
      ]),
      ...group('Natija', [
        ['Sof foyda', sofFoyda],
        ['Jami aylanma', jamiSavdo],
        ['Jami distribyutor qarz', totalDebt],
      ]),
    ],
    notes: [
      `Daromad: ${[INCOME_PARTS, describeIncome(daromad)].filter(Boolean).join('. ')}`,
      "Sof xarajat, shifokor bonusi va maoshlar: direktordan to'langanlari kirmagan",
      `Sof foyda: ${NOT_IN_PROFIT}`,
      `Jami aylanma: ${describeTurnover(from)}`,
      "Jami distribyutor qarz: barcha filiallar bo'yicha",
    ],
  }
}

function branchSheet(rows: readonly BranchComparisonRow[], { from }: DateRange, branchName?: string): ReportSheet {
  const sumOf = (field: 'income' | 'expense' | 'profit') => sumMoney(rows.map((row) => row[field]))
  return {
    name: 'Filiallar',
    title: 'FILIALLAR KESIMI',
    kpis: [
      { label: 'Filiallar', value: rows.length, type: 'int', tone: 'info' },
      { label: 'Jami daromad', value: sumOf('income'), tone: 'good' },
      { label: 'Jami xarajat', value: sumOf('expense'), tone: 'bad' },
      { label: 'Jami foyda', value: sumOf('profit') },
    ],
    columns: [
      { header: 'Filial', width: 22 },
      { header: 'Daromad', type: 'money' },
      { header: 'Xarajat', type: 'money' },
      { header: 'Foyda', type: 'money' },
      { header: 'Jami savdo', type: 'money' },
      { header: 'Xodimlar', type: 'int', width: 12 },
      { header: 'Savdo/xodim', type: 'money', total: false },
    ],
    rows: rows.map((row) => [
      row.branchName,
      row.income,
      row.expense,
      row.profit,
      row.turnover,
      row.employeeCount,
      Math.round(row.salesPerEmployee),
    ]),
    notes: [
      ...(branchName ? [`Faqat ${branchName} summalari hisoblangan`] : []),
      'Daromad: Naqd + Humo + UzCard + Click',
      `Jami savdo: ${describeTurnover(from)}`,
    ],
  }
}

const expenseSheet = (groups: readonly RealExpenseGroup[]): ReportSheet => ({
  name: 'Xarajat kesimi',
  title: "XARAJATLAR KATEGORIYALAR BO'YICHA",
  columns: [
    { header: 'Kategoriya', width: 26 },
    { header: 'Yozuvlar', type: 'int', width: 12 },
    { header: 'Summa', type: 'money', width: 18 },
  ],
  rows: groups.map(({ category, items, total }) => [category, items.length, total]),
})
