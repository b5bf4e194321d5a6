import { type AreaDemo, type BranchDay, dayOfMonth } from './stage.ts'

type Expense = { turi: string; sabab: string; from: number; to: number }

const everyday: Expense[] = [
  { turi: 'Transport', sabab: 'Ombordan dori olib kelish', from: 40_000, to: 90_000 },
  { turi: 'Transport', sabab: 'Mijozga yetkazib berish', from: 20_000, to: 45_000 },
  { turi: 'Boshqa', sabab: 'Ichimlik suvi', from: 24_000, to: 48_000 },
  { turi: 'Boshqa', sabab: 'Kassa lentasi va paketlar', from: 35_000, to: 120_000 },
  { turi: 'Boshqa', sabab: 'Tozalash vositalari', from: 30_000, to: 85_000 },
  { turi: 'Boshqa', sabab: 'Tushlik', from: 60_000, to: 110_000 },
]

/** By the day of the month on which they are paid. */
const monthly: Record<number, Expense> = {
  5: { turi: 'Boshqa', sabab: 'Internet va telefon', from: 180_000, to: 220_000 },
  10: { turi: 'Kommunal', sabab: 'Elektr energiyasi', from: 320_000, to: 640_000 },
  12: { turi: 'Kommunal', sabab: 'Suv va chiqindi', from: 90_000, to: 140_000 },
}

async function spendMoney(day: BranchDay): Promise<void> {
  const { date, branch } = day
  const random = day.randomFor('xarajat')
  const due = monthly[dayOfMonth(date)]
  const expenses = [...(due ? [due] : []), ...everyday.filter(() => random.chance(25))]
  const author = random.pick([branch.manager, ...branch.staff])
  await day.insert(
    author,
    '16:40',
    'expenses',
    expenses.map(({ turi, sabab, from, to }) => ({
      branch_id: branch.id,
      sana: date,
      turi,
      sabab,
      miqdor: random.whole(from / 1000, to / 1000) * 1000,
      source: 'branch',
      created_by: author.id,
    })),
  )
}

async function payRent(day: BranchDay): Promise<void> {
  const { date, branch, director } = day
  if (dayOfMonth(date) !== 1) return
  const rent = { turi: 'Ijara', sabab: 'Oylik ijara haqi', miqdor: Math.round(branch.takings * 0.9), source: 'director' }
  await day.insert(director, '10:15', 'expenses', [{ branch_id: branch.id, sana: date, ...rent, created_by: director.id }])
}

export const demo: AreaDemo = {
  day: [
    { time: '10:15', inBranch: payRent },
    { time: '16:40', inBranch: spendMoney },
  ],
}
