import { expect, test } from 'vitest'
import { DIRECTOR_SOURCE } from '#/sales/sourceBranch'
import { journalOf } from './debtJournal'
import { writeDebtsCsv } from './exportEmployeeDebtsExtra'
import { findLoanMistake } from './giveLoan'
import { splitOverLoans } from './splitOverLoans'

test.each([
  [100, [50, 50]],
  [130, [50, 80]],
  [50, [50]],
  [0.3, [0.3]],
  [0, []],
])('%d is spread over loans of 50, 0 and 80, the first one first', (amount, parts) => {
  const loans = [{ qoldiq: 50 }, { qoldiq: 0 }, { qoldiq: '80' }]
  expect(splitOverLoans(amount, loans).map(({ part }) => part)).toEqual(parts)
})

const ali = {
  employee: 'Ali, "Chilonzor"',
  branch: '—',
  role: '=1+1',
  totalDebt: 600_000,
  paid: 200_000,
  remaining: 400_000,
  events: [
    { date: '2026-03-12', type: 'loan' as const, amount: 100_000, note: null },
    { date: '2026-03-10T07:05:00Z', type: 'payment' as const, amount: 200_000, note: 'naqd' },
    { date: '2026-03-01', type: 'initial' as const, amount: 500_000, note: null },
  ],
}

test('the journal tells what was owed after each line', () => {
  expect(journalOf(ali).map(({ debit, credit, balance }) => [debit, credit, balance])).toEqual([
    [500_000, 0, 500_000],
    [0, 200_000, 300_000],
    [100_000, 0, 400_000],
  ])
})

test('the file for spreadsheets escapes what people have typed, and leaves numbers bare', async () => {
  const lines = (await writeDebtsCsv([ali], 'Shu oy')).split('\n')
  expect(lines[1]).toBe('Davr:,"Shu oy"')
  expect(lines.slice(6, 7)).toEqual([`"10.03.2026 12:05","Ali, ""Chilonzor""","—","'=1+1","Qarz to'landi",0,200000,300000,"naqd"`])
  expect(lines.slice(8)).toEqual(['', 'Umumiy qarz:,600000', "Jami to'langan:,200000", 'Hozirgi qarzdorlik:,400000'])
})

const ofBranch = (branch_id: string | null) => ({ user_id: 'ali', ism: 'Ali', branch_id })
const manager = { id: 'vali', role: 'menejer', branchId: 'a' }
const director = { id: 'aziza', role: 'direktor', branchId: null }

test.each([
  [manager, 'a', 'a', ''],
  [manager, 'a', 'b', "Faqat o'z filialingiz uchun qarz bera olasiz"],
  [director, 'a', 'b', ''],
  [manager, null, '', 'Filialni tanlang yoki "Direktordan"ni tanlang'],
  [director, 'a', DIRECTOR_SOURCE, ''],
  [manager, null, DIRECTOR_SOURCE, 'Filial topilmadi'],
  [{ ...director, id: undefined }, 'a', 'a', 'Foydalanuvchi topilmadi'],
])('%j lends to somebody of the branch %j out of %j', (lender, branch, source, mistake) => {
  const entry = { userId: 'ali', amount: 5, reason: '', day: null, source }
  expect(findLoanMistake(entry, ofBranch(branch), lender)).toBe(mistake)
})
