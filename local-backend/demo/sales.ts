import type { Random } from './random.ts'
import { type AreaDemo, type BranchDay, dateAfter, dayOfMonth, todayInTashkent, weekdayOf } from './stage.ts'

/** Sunday is quiet, Monday brings the weekend's prescriptions. */
const weekdays = [0.72, 1.12, 1.02, 1, 0.98, 1.04, 0.9]
/** January to December: colds in winter, holidays in summer. */
const months = [1.16, 1.18, 1.08, 0.98, 0.94, 0.88, 0.84, 0.86, 0.96, 1.04, 1.1, 1.2]

function turnoverOf({ date, branch }: BranchDay, random: Random): number {
  const season = months[Number(date.slice(5, 7)) - 1] ?? 1
  const payday = dayOfMonth(date) <= 8 ? 1.06 : 1
  return branch.takings * (weekdays[weekdayOf(date)] ?? 1) * season * payday * (0.85 + random.whole(0, 300) / 1000)
}

const thousands = (amount: number) => Math.round(amount / 1000) * 1000

/** The second cash pays the day's expenses; on most days something is left to hand over, on a few it falls short. */
function secondCashOf(spent: number, turnover: number, random: Random): number {
  if (spent === 0 && random.chance(40)) return 0
  if (spent > 0 && random.chance(2)) return thousands(spent * 0.6)
  return thousands(spent + turnover * random.pick([0.02, 0.04, 0.05, 0.08]))
}

async function takeReturns(day: BranchDay): Promise<void> {
  const random = day.randomFor('qaytarish')
  if (!random.chance(7)) return
  const employee = random.pick(day.branch.staff)
  await day.insert(employee, '15:05', 'customer_returns', [
    {
      branch_id: day.branch.id,
      sana: day.date,
      summa: random.whole(12, 140) * 1000,
      employee_id: employee.id,
      izoh: random.pick(['Dori to‘g‘ri kelmadi', 'Shifokor almashtirdi', 'Ortiqcha olingan']),
    },
  ])
}

/** How many days ago Sergeli forgot to enter its sale, so that the director has something to find. */
const forgotten = [15, 45, 75]

/** The day's last record: it closes the shift. */
export async function closeShift(day: BranchDay, time?: string): Promise<void> {
  const { date, branch } = day
  if (branch.name === 'Sergeli' && forgotten.some((days) => dateAfter(todayInTashkent(), -days) === date)) return
  const random = day.randomFor('savdo')
  const author = random.pick([branch.manager, branch.manager, ...branch.staff])
  const evening = `21:${random.whole(10, 55)}`
  const closingTime = time ?? evening
  const [cash] = await day.ask<{ spent: number }>(
    author,
    closingTime,
    `select coalesce(sum(amount), 0)::float8 as spent from cash_ledger
     where branch_id = $1 and sana = $2 and direction = 'out' and category <> 'collection_out'`,
    [branch.id, date],
  )

  const turnover = turnoverOf(day, random)
  const uyga_pul = secondCashOf(cash?.spent ?? 0, turnover, random)
  const registered = turnover - uyga_pul
  const humo = thousands(registered * (0.14 + random.whole(0, 60) / 1000))
  const uzkard = thousands(registered * (0.2 + random.whole(0, 80) / 1000))
  const click = thousands(registered * (0.1 + random.whole(0, 60) / 1000))
  const naxt = thousands(registered) - humo - uzkard - click
  await day.insert(author, closingTime, 'sales', [
    {
      user_id: author.id,
      branch_id: branch.id,
      sana: date,
      naxt,
      humo,
      uzkard,
      click,
      uyga_pul,
      ortiqcha_summa: random.chance(8) ? random.whole(2, 45) * 1000 : 0,
      qora_kassa: random.chance(3) ? random.whole(20, 80) * 1000 : 0,
      haqiqiy_naxt: naxt,
    },
  ])
}

export const demo: AreaDemo = {
  day: [
    { time: '15:05', inBranch: takeReturns },
    { time: '21:10', inBranch: (day) => closeShift(day) },
  ],
}
