import { randomUUID } from 'node:crypto'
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
  15: { turi: 'Reklama', sabab: 'Instagram va varaqalar', from: 150_000, to: 260_000 },
}

/** What an employee has entered by mistake, by branch and day of the month, and why the director deletes it in the evening. */
const mistakes: Record<string, { on: number; turi: string; sabab: string; miqdor: number; reason: string }> = {
  Chilonzor: { on: 7, turi: 'Transport', sabab: 'Ombordan dori olib kelish', miqdor: 65_000, reason: 'Ikki marta kiritilgan' },
  Yunusobod: { on: 18, turi: 'Boshqa', sabab: 'Kassa lentasi', miqdor: 480_000, reason: 'Summa xato, aslida 48 000' },
  Sergeli: { on: 26, turi: 'Transport', sabab: 'Taksi', miqdor: 38_000, reason: 'Shaxsiy xarajat ekan' },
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

async function correctMistake({ date, branch, director, insert, ask }: BranchDay): Promise<void> {
  const mistake = mistakes[branch.name]
  const [author] = branch.staff
  if (!mistake || !author || mistake.on !== dayOfMonth(date)) return
  const { turi, sabab, miqdor, reason } = mistake
  const expense = { id: randomUUID(), branch_id: branch.id, sana: date, turi, sabab, miqdor, source: 'branch', created_by: author.id }
  await insert(author, '17:05', 'expenses', [expense])
  await ask(director, '18:20', `select audit_soft_delete('expenses', $1, $2)`, [expense.id, reason])
}

/** Once a month something breaks in Chilonzor, and the directors hear of what it costs. */
async function repairCooler({ date, branch, insert }: BranchDay): Promise<void> {
  const [, author] = branch.staff
  if (branch.name !== 'Chilonzor' || !author || dayOfMonth(date) !== 28) return
  const expense = { turi: 'Boshqa', sabab: 'Dori muzlatgichini ta’mirlash', miqdor: 1_250_000, source: 'branch', created_by: author.id }
  await insert(author, '14:30', 'expenses', [{ branch_id: branch.id, sana: date, ...expense }])
}

export const demo: AreaDemo = {
  day: [
    { time: '10:15', inBranch: payRent },
    { time: '14:30', inBranch: repairCooler },
    { time: '16:40', inBranch: spendMoney },
    { time: '17:05', inBranch: correctMistake },
  ],
}
