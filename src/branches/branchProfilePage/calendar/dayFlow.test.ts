import { expect, it } from 'vitest'
import { type BranchDay, buildDayFlowCategories, dayTurnover } from './dayFlow'

const at = { created_at: '2026-09-10T08:00:00Z' }
const quiet: BranchDay = {
  sales: [],
  expenses: [],
  motivSales: [],
  motivPayouts: [],
  srogSales: [],
  clientDebt: [],
  doctorBonus: [],
  salary: [],
  loans: [],
  supplier: [],
  collections: [],
  directorExpenseIds: [],
  doctorExpenseIds: [],
  nameOf: new Map([['a', 'Aziz']]),
}
const expense = (id: string, turi: string, miqdor: number, source: 'branch' | 'director' = 'branch') => {
  return { ...at, id, turi, miqdor, source, sabab: null, created_by: 'a' }
}
const wages = { ...at, user_id: 'a', paid_amount: 900, oy: 3, yil: 2026 }
const sale = { ...at, id: 's', user_id: 'x', naxt: 0, humo: 0, uzkard: 0, click: 50, qora_kassa: 0, uyga_pul: 20, ortiqcha_summa: 3 }
const payment = { ...at, miqdor: 70, tur: 'tolov', sabab: null, created_by: 'a' } as const
const loan = { ...at, user_id: 'a', miqdor: 40, sabab: null }

it.each<[string, Partial<BranchDay>, [string, number][], number]>([
  [
    'each kind of money in its own place',
    { sales: [sale] },
    [
      ['Click', 50],
      ['Ikkinchi kassa', 20],
      ['Ortiqcha summa', 3],
    ],
    73,
  ],
  ['repaid debts beside the turnover', { clientDebt: [{ ...at, id: 'p', amount: 30, paid_by: 'a' }] }, [['Mijoz qarzi qaytdi', 30]], 0],
  [
    'a distributor paid once, and not by the director',
    {
      supplier: [
        { ...payment, id: 't', payment_source: 'uyga' },
        { ...payment, id: 'd', payment_source: 'director' },
      ],
      expenses: [expense('e', 'supplier_payment', 70)],
    },
    [["Supplier to'lovi", 70]],
    70,
  ],
  [
    'expenses in place of missing records, without those of the director',
    { expenses: [expense('e', 'Doctor Bonus', 25), expense('f', 'Transport', 10), expense('g', 'Kommunal', 60, 'director')] },
    [
      ['Sof xarajat', 10],
      ['Shifokor bonusi', 25],
    ],
    35,
  ],
  [
    "no doctor's payment of another day",
    { expenses: [expense('e', 'Doctor Bonus', 25), expense('f', 'Doctor Bonus', 36)], doctorExpenseIds: ['f'] },
    [['Shifokor bonusi', 25]],
    25,
  ],
  [
    'wages that the director did not pay',
    {
      salary: [
        { ...wages, id: 'w', expense_id: 'branch' },
        { ...wages, id: 'v', expense_id: 'own' },
      ],
      directorExpenseIds: ['own'],
    },
    [['Maosh', 900]],
    900,
  ],
  [
    'loans, but no debt from before',
    {
      loans: [
        { ...loan, id: 'l', debt_source: null },
        { ...loan, id: 'm', debt_source: 'initial' },
      ],
    },
    [['Xodim qarzi', 40]],
    0,
  ],
])('shows %s', (_case, records, shown, turnover) => {
  const day = { ...quiet, ...records }
  const categories = buildDayFlowCategories(day)
  expect(categories.map(({ label, total }) => [label, total])).toEqual(shown)
  expect(dayTurnover('2026-09-09', day.sales, categories)).toBe(turnover)
  expect(dayTurnover('2026-09-10', day.sales, categories)).toBe(day.sales.length * 73)
})
