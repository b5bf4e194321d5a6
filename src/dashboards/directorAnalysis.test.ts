/*
 * Runs the director's analysis on one shared period of two branches, whose amounts are chosen so
 * that a row counted wrongly shows up in a sum. The same `period` feeds the totals, the comparison
 * of branches and the expense groups, so changing one amount moves expectations in several tests.
 * A second period adds one earlier day, to show that days before and after the cut-over are
 * counted differently within one call.
 */
import { expect, test } from 'vitest'
import {
  type AnalysisPreset,
  analysisPeriodRange,
  compareBranches,
  computeDirectorTotals,
  type DirectorPeriod,
  groupRealExpenses,
  sumSupplierDebt,
} from './directorAnalysis'

// Today is a leap day: the month must end on the 29th, and a year back, where that day does not
// exist, starts on 1 March. The custom day is passed in every case but may change only the last.
test.each<[AnalysisPreset, string, string]>([
  ['today', '2028-02-29', '2028-02-29'],
  ['yesterday', '2028-02-28', '2028-02-28'],
  ['week', '2028-02-23', '2028-02-29'],
  ['month', '2028-02-01', '2028-02-29'],
  ['year', '2027-03-01', '2028-02-29'],
  ['custom', '2026-09-09', '2026-09-09'],
])('the period "%s"', (preset, from, to) => {
  expect(analysisPeriodRange(preset, '2028-02-29', '2026-09-09')).toEqual({ from, to })
})

/**
 * The source matters as much as the type: an expense of the director's is left out of the real
 * expenses.
 */
const expense = (turi: string, miqdor: number, source = 'branch') => ({
  branch_id: 'a',
  turi,
  miqdor,
  source,
  sana: '2026-12-31',
  sabab: null,
})
/**
 * One row stands for several visits, so visits are summed while people are counted by distinct
 * `user_id`.
 */
const came = (user_id: string, status: string, visits = 1, late = 0) => ({ branch_id: 'a', user_id, status, visits, late })

/**
 * These two days lie on either side of the cut-over.
 */
const [earlier, sana] = ['2026-09-09', '2026-09-10']
const period: DirectorPeriod = {
  sales: [
    { sana, branch_id: 'a', naxt: 600, humo: 200, uzkard: 100, click: 100, qora_kassa: 70, uyga_pul: 200, ortiqcha_summa: 50 },
    { sana, branch_id: 'b', humo: 2000 },
  ],
  returns: [],
  expenses: [
    expense('Transport', 100),
    expense('Kommunal', 30, 'director'),
    expense('Oylik', 40),
    expense('Ijara', 300),
    expense('Ijara', 1),
  ],
  attendance: [came('ali', 'normal', 3, 2), came('vali', 'auto_checkout'), came('vali', 'normal', 1, 1), came('olim', 'gps_error')],
  supplierRows: [{ sana, branch_id: null, miqdor: 11, tur: 'tolov' }],
  loans: [{ miqdor: 500 }],
  payouts: [{ sana, branch_id: 'a', amount: 5 }],
  srogSales: [{ sana, branch_id: 'a', amount: 6 }],
}
/** What one of its days would add, had it been before the cut-over. */
const withEarlierDay: DirectorPeriod = {
  ...period,
  sales: [...period.sales, { sana: earlier, branch_id: 'a', naxt: 600, qora_kassa: 70 }],
  expenses: [...period.expenses, { ...expense('Ijara', 100), sana: earlier }, { ...expense('Oylik', 40), sana: earlier }],
  supplierRows: [...period.supplierRows, { sana: earlier, branch_id: 'a', miqdor: 390, tur: 'tolov' }],
}
const branches = [
  { id: 'a', nom: 'A' },
  { id: 'b', nom: 'B' },
]

test('the totals, each day by the rule of its time, and nothing in place of what is not known', () => {
  const debts = { suppliers: [], allTx: [] }
  // Real expenses are 100 + 300 + 1 = 401, without the director's 30 and the salary of 40. Gross
  // profit is the markup's part of the turnover: 3250 × 20 / 120, rounded to 542. Visits add up to
  // 3 + 1 + 1 + 1 = 6, made by three people.
  expect(computeDirectorTotals(period, debts, 80, 20)).toMatchObject({
    ...{ daromad: 3080, xarajat: 401, salary: 40, loan: 500, supplierPayments: 11, jamiSavdo: 3250, sofFoyda: 542 - 401 },
    ...{ total: 6, normal: 4, outsideArea: 1, gpsFailed: 1, uniqueWorkers: 3, totalDebt: 0 },
  })
  // Before the cut-over, the off-book cash, expenses, salary and supplier payments join the
  // turnover: 1200 more. Profit follows from 4450 × 20 / 120, rounded to 742, less 401 + 100.
  const more = 600 + 70 + 100 + 40 + 390
  expect(computeDirectorTotals(withEarlierDay, debts, 80, 20)).toMatchObject({ jamiSavdo: 3250 + more, sofFoyda: 742 - 501 })
  expect(computeDirectorTotals(period, undefined, undefined, 20)).toMatchObject({ daromad: undefined, totalDebt: undefined })
})

test('the branches side by side, the highest income first', () => {
  const staff = ['approved', 'approved', 'blocked', 'pending', 'rejected'].map((status) => ({ branch_id: 'a', status }))
  // Only B has a markup of its own: 2000 × 25 / 125 = 400. A falls back to the default, which
  // gives 1250 × 20 / 120, rounded to 208.
  const [first, second] = compareBranches(branches, period, staff, new Map([['b', 25]]))
  expect(first).toMatchObject({ branchName: 'B', income: 2000, profit: 400, employeeCount: 0, salesPerEmployee: 0 })
  // Two of the five staff are applicants and do not count, so 1000 / 3 rounds to 333. Being late
  // adds up by days, 2 + 1, not by people.
  const attendance = { employeeCount: 3, salesPerEmployee: 333, attendanceCount: 3, lateCount: 3 }
  expect(second).toMatchObject({ branchName: 'A', income: 1000, expense: 401, turnover: 1250, profit: 208 - 401, ...attendance })
})

test('what the business cost to run, by type', () => {
  const groups = groupRealExpenses(period.expenses)
  expect(groups.map(({ category, total, items }) => [category, total, items.length])).toEqual([
    ['Ijara', 301, 2],
    ['Transport', 100, 1],
  ])
})

test('a register of goods alone carries no debt', () => {
  const supplier = (id: string, supplier_type: 'debt_only' | 'expense_based', initial_debt: number) => ({
    id,
    nom: id,
    supplier_type,
    initial_debt,
  })
  // The 900 is left out with its supplier's type. The other two owe 5 each, and on a tie the
  // earlier one stays on top.
  const suppliers = [supplier('a', 'expense_based', 5), supplier('b', 'debt_only', 900), supplier('c', 'expense_based', 5)]
  const allTx = [{ supplier_id: 'a', tur: 'tolov' as const, miqdor: 0 }]
  expect(sumSupplierDebt({ suppliers, allTx })).toEqual({ totalDebt: 10, topDebtor: { nom: 'a', debt: 5 } })
  expect(sumSupplierDebt({ suppliers: [], allTx }).topDebtor).toBeUndefined()
})
