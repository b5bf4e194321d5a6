import { expect, test } from 'vitest'
import { classifyExpense, computeFinanceTotals } from './financeCategories'

test.each([
  [' xodim QARZI ', 'director', 'ignore'],
  ['supplier_expense', 'director', 'director_expense'],
  ['supplier_expense', 'branch', 'ignore'],
  ['supplier_payment', 'branch', 'supplier_payment'],
  [' Doktor Bonus ', null, 'doctor_bonus'],
  ['Oylik', 'branch', 'salary'],
  ['oylik', 'branch', 'real_expense'],
  [null, null, 'real_expense'],
])('an expense of type %j paid by %s is %s', (type, source, expected) => {
  expect(classifyExpense(type, source)).toBe(expected)
})

const sales = [
  { naxt: 100, humo: 200, uzkard: 300, click: 400, qora_kassa: 10, uyga_pul: 20, ortiqcha_summa: 30 },
  { naxt: 1000, uyga_pul: null },
]
const expenses = [
  { miqdor: 50, turi: 'Ijara', source: 'branch' },
  { miqdor: 60, turi: 'Maosh', source: 'branch' },
  { miqdor: 70, turi: 'doktor_bonus', source: 'branch' },
  { miqdor: 80, turi: 'supplier_payment', source: 'branch' },
  { miqdor: 90, turi: 'Ijara', source: 'director' },
  { miqdor: 5000, turi: 'Qarz', source: 'branch' },
]

test('the totals of a period before and after the cut-over of the second cash', () => {
  const before = computeFinanceTotals(sales, expenses, undefined, -5, -100, 7, '2026-09-09', 0)
  expect(before).toEqual({
    income: 2030,
    realExpense: 50,
    supplierPayment: 80,
    doctorBonus: 70,
    loan: 0,
    salary: 60,
    directorExpense: 90,
    motivPayout: 0,
    srogSales: 7,
    qoraKassa: 10,
    uygaPul: 20,
    surplus: 30,
    profit: 1980,
    turnover: 2000 + 10 + 20 + 30 + 50 + 60 + 70 + 7 + 80,
    daromad: 2030,
    grossProfit: 388, // a sixth of 2327
    netProfit: 338,
  })
  const after = computeFinanceTotals(sales, expenses, 3, 0, 0, 0, '2026-09-10', 0, 25)
  expect(after).toMatchObject({ turnover: 2050, daromad: 2000, supplierPayment: 3, grossProfit: 410, netProfit: 360 })
  expect(computeFinanceTotals(sales, expenses, 0, 0, 0, 0, '2026-09-10').daromad).toBe(2030)
  expect(computeFinanceTotals(sales, expenses).turnover).toBe(before.turnover - 7)
})
