import { type DateRange, joinDays } from '#/core/days'
import { createReport, EVERY_BRANCH } from '#/core/files/workbook'
import { attendanceSheet, distributorSheet, expenseSheet, salesSheet, summarySheet } from './generalReport'
import { fetchGeneralReport } from './generalReportRows'

type GeneralReport = {
  dateRange: DateRange
  /** Its id, or "all". */
  selectedBranch: string
  branchName?: string
  exportedBy?: string
}

/** The general report of a period as a workbook. */
export async function exportPremiumExcel({ dateRange, selectedBranch, branchName, exportedBy }: GeneralReport): Promise<string | null> {
  const branchId = selectedBranch === 'all' ? undefined : selectedBranch
  const rows = await fetchGeneralReport(dateRange, branchId)
  const report = createReport({
    title: 'UMUMIY HISOBOT',
    period: joinDays(dateRange),
    branchName: branchName || EVERY_BRANCH,
    exportedBy,
  })
  for (const makeSheet of [summarySheet, attendanceSheet, salesSheet, expenseSheet, distributorSheet]) {
    report.addSheet(makeSheet(rows, dateRange, branchId))
    // The sheets of a year in one go would hold up the page.
    await new Promise((resolve) => setTimeout(resolve))
  }
  return report.save('Umumiy-hisobot')
}
