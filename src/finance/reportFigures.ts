import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { SaleValues } from '#/sales/saleFields'
import { salesMoneyTotal } from '#/sales/secondCash'
import { ustamaProfit } from '#/sales/ustama'
import { paidBeforeCutover, sumExpenses } from './financeCategories'
import { sumSales } from './saleSums'

type Tables = Database['public']['Tables']
type OfDay<Row> = Row & { sana: DayKey }

/** Those of a period, or of one day. */
export type ReportRows = {
  sales: readonly OfDay<SaleValues & { haqiqiy_naxt?: number | null }>[]
  expenses: readonly OfDay<Pick<Tables['expenses']['Row'], 'miqdor' | 'turi' | 'source'>>[]
  supplierRows: readonly OfDay<Pick<Tables['supplier_transactions']['Row'], 'miqdor' | 'tur'>>[]
  payouts: readonly OfDay<{ amount: number }>[]
  srogSales: readonly OfDay<{ amount: number }>[]
}

export type ReportDayRow = ReturnType<typeof buildDailyReportRows>[number]

/** The figures of a period, or of one day. */
export function computeReportFigures({ sales, expenses, supplierRows, payouts, srogSales }: ReportRows, ustama: number) {
  const spentOn = sumExpenses(expenses)
  const payments = supplierRows.filter(({ tur }) => tur === 'tolov').map(({ sana, miqdor }) => ({ sana, amount: miqdor }))
  const others = [...payments, ...payouts, ...srogSales]
  const turnover = sumMoney([salesMoneyTotal(sales), paidBeforeCutover({ sales, expenses, others })])
  const xarajat = spentOn('real_expense')
  return {
    ...sumSales(sales),
    ortiqcha: sumMoney(sales.map((sale) => sale.ortiqcha_summa)),
    xarajat,
    directorExpense: spentOn('director_expense'),
    haqiqiyNaxt: sumMoney(sales.map((sale) => sale.haqiqiy_naxt)),
    /** Somebody has counted the cash. */
    hasRecon: sales.some((sale) => Number(sale.haqiqiy_naxt) > 0),
    turnover,
    netProfit: ustamaProfit(turnover, ustama, xarajat).net,
  }
}

/** One row for every day on which a branch took in or paid out something, the oldest first. */
export function buildDailyReportRows({ sales, expenses, supplierRows, payouts, srogSales }: ReportRows, ustama: number) {
  const dayOf = ({ sana }: { sana: DayKey }) => sana
  const byDay = {
    sales: groupBy(sales, dayOf),
    expenses: groupBy(
      expenses.filter(({ source }) => source !== 'director'),
      dayOf,
    ),
    supplierRows: groupBy(
      supplierRows.filter(({ tur }) => tur === 'tolov'),
      dayOf,
    ),
    payouts: groupBy(payouts, dayOf),
    srogSales: groupBy(srogSales, dayOf),
  }
  const days = [...new Set(Object.values(byDay).flatMap((rows) => [...rows.keys()]))].sort()
  return days.map((sana) => {
    const figures = computeReportFigures(
      {
        sales: byDay.sales.get(sana) ?? [],
        expenses: byDay.expenses.get(sana) ?? [],
        supplierRows: byDay.supplierRows.get(sana) ?? [],
        payouts: byDay.payouts.get(sana) ?? [],
        srogSales: byDay.srogSales.get(sana) ?? [],
      },
      ustama,
    )
    return {
      ...figures,
      id: sana,
      sana,
      /** What was counted beyond the books. */
      kassaFarq: sumMoney([figures.haqiqiyNaxt, -figures.naxt]),
    }
  })
}
