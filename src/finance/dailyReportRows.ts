import { sumMoney } from '#/core/money'
import { computeFinanceTotals, type FinanceRows, splitRows } from './financeTotals'

export type ReportDayRow = ReturnType<typeof buildDailyReportRows>[number]

/** One row for every day on which a branch took in or paid out something, the oldest first. */
export function buildDailyReportRows(rows: FinanceRows, ustama?: number) {
  const days = [...splitRows(rows, ({ sana }) => sana)].sort(([a], [b]) => (a < b ? -1 : 1))
  return days.map(([sana, ofDay]) => {
    const totals = computeFinanceTotals(ofDay, ustama)
    const counted = ofDay.sales.map(({ haqiqiy_naxt }) => haqiqiy_naxt)
    return {
      ...totals,
      id: sana,
      sana,
      /** Somebody has counted the cash. */
      hasRecon: counted.some((amount) => Number(amount) > 0),
      /** What was counted beyond the books. Both begin as one amount, and only a correction makes them differ. */
      kassaFarq: sumMoney([...counted, -totals.naxt]),
    }
  })
}
