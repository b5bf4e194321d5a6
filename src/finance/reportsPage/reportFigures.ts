import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { SaleValues } from '#/sales/saleFields'
import { ustamaProfit } from '#/sales/ustama'
import { periodProfit, periodTurnover, sumExpenses } from '../financeCategories'
import { sumSales } from '../saleSums'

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

type Sums = ReturnType<typeof sumRows>
export type ReportDayRow = ReturnType<typeof buildDailyReportRows>[number]

function sumRows({ sales, expenses, supplierRows, payouts, srogSales }: ReportRows) {
  const spentOn = sumExpenses(expenses)
  return {
    ...sumSales(sales),
    ortiqcha: sumMoney(sales.map((sale) => sale.ortiqcha_summa)),
    xarajat: spentOn('real_expense'),
    salary: spentOn('salary'),
    doctor: spentOn('doctor_bonus'),
    directorExpense: spentOn('director_expense'),
    pastavshik: sumMoney(supplierRows.filter(({ tur }) => tur === 'tolov').map(({ miqdor }) => miqdor)),
    motiv: sumMoney(payouts.map(({ amount }) => amount)),
    srog: sumMoney(srogSales.map(({ amount }) => amount)),
    haqiqiyNaxt: sumMoney(sales.map((sale) => sale.haqiqiy_naxt)),
    /** Somebody has counted the cash. */
    hasRecon: sales.some((sale) => Number(sale.haqiqiy_naxt) > 0),
  }
}

function turnoverOf(sums: Sums, day: DayKey): number {
  const { daromad, uygaPul, ortiqcha, qoraKassa, xarajat, salary, doctor, motiv, srog, pastavshik } = sums
  const paid = [xarajat, salary, doctor, motiv, srog, pastavshik]
  return periodTurnover(day, { channels: daromad, surplus: ortiqcha, uygaPul, qoraKassa, paid })
}

/** The figures of a period. Its first day decides by which rules they are counted. */
export function computeReportFigures(rows: ReportRows, from: DayKey, ustama: number) {
  const sums = sumRows(rows)
  const turnover = turnoverOf(sums, from)
  const { daromad, ortiqcha, xarajat } = sums
  const netProfit = periodProfit(from, { turnover, income: sumMoney([daromad, ortiqcha]), expense: xarajat, ustama })
  return { ...sums, turnover, netProfit }
}

/**
 * One row for every day on which a branch took in or paid out something, the oldest first. Each day decides for itself how its turnover
 * is counted, and its profit always follows the markup: the rows need not add up to the figures of the period.
 */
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
    const sums = sumRows({
      sales: byDay.sales.get(sana) ?? [],
      expenses: byDay.expenses.get(sana) ?? [],
      supplierRows: byDay.supplierRows.get(sana) ?? [],
      payouts: byDay.payouts.get(sana) ?? [],
      srogSales: byDay.srogSales.get(sana) ?? [],
    })
    return {
      ...sums,
      id: sana,
      sana,
      jamiSavdo: turnoverOf(sums, sana),
      sofFoyda: ustamaProfit(sumMoney([sums.daromad, sums.uygaPul, sums.ortiqcha]), ustama, sums.xarajat).net,
      /** What was counted beyond the books. */
      kassaFarq: sumMoney([sums.haqiqiyNaxt, -sums.naxt]),
    }
  })
}
