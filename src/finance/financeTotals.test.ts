import { expect, test } from 'vitest'
import { computeFinanceTotals, type FinanceRows } from './financeTotals'

const sana = '2026-09-10'
const spend = (turi: string, miqdor: number, source = 'branch') => ({ sana, miqdor, turi, source })
const rows: FinanceRows = {
  sales: [
    { sana, naxt: 100, humo: 200, uzkard: 300, click: 400, qora_kassa: 10, uyga_pul: 20, ortiqcha_summa: 30 },
    { sana, naxt: 1000, uyga_pul: null },
  ],
  returns: [{ sana, summa: 60 }],
  expenses: [
    spend('Ijara', 50),
    spend('Maosh', 60),
    spend('doktor_bonus', 70),
    spend('supplier_payment', 80),
    spend('Ijara', 90, 'director'),
    spend('Qarz', 5000),
  ],
  supplierRows: [
    { sana, miqdor: 3, tur: 'tolov', payment_source: 'uyga' },
    { sana, miqdor: 900, tur: 'tolov', payment_source: 'director' },
    { sana, miqdor: 5000, tur: 'qarz' },
  ],
  payouts: [{ sana, amount: 7 }],
  srogSales: [{ sana, amount: 8 }],
}

test('each day of a period counts by the rule of its time', () => {
  const dated = <Row extends object>(list: readonly Row[]) => list.map((row) => ({ ...row, sana: '2026-09-09' }))
  const earlier: FinanceRows = {
    sales: dated(rows.sales),
    returns: [],
    expenses: dated(rows.expenses),
    supplierRows: dated(rows.supplierRows),
    payouts: dated(rows.payouts),
    srogSales: dated(rows.srogSales),
  }
  const after = computeFinanceTotals(rows)
  expect(after).toMatchObject({ daromad: 2000, surplus: 30, salary: 60, doctorBonus: 70, directorExpense: 90, supplierPayment: 903 })
  expect(after).toMatchObject({ turnover: 2050, grossProfit: 332, realExpense: 50, netProfit: 282 })
  const before = computeFinanceTotals(earlier, 0)
  expect(before).toMatchObject({ turnover: 2050 + 10 + 50 + 60 + 70 + 3 + 7 + 8, grossProfit: 0, netProfit: -50 })
  const both = { ...rows, sales: [...rows.sales, ...earlier.sales] }
  expect(computeFinanceTotals(both).turnover).toBe(2050 + 2060)
  const olderBooks = computeFinanceTotals({ ...earlier, supplierRows: [] })
  expect(olderBooks).toMatchObject({ supplierPayment: 80, turnover: before.turnover - 3 + 80 })
})
