import { drawSignature } from './picture.ts'
import { type AreaDemo, type BranchDay, type Day, dateAfter, todayInTashkent, weekdayOf } from './stage.ts'

const daysAgo = (days: number) => dateAfter(todayInTashkent(), -days)

/** What has come in since then still lies in the branches. Out of the second cash they pay, so some of it stays there longer. */
const openSince = { naxt: daysAgo(1), click: daysAgo(1), qora_kassa: daysAgo(1), uyga_pul: daysAgo(4) }
/** Sergeli left this evening's cash in the till, and never came back to it. */
const forgotten = daysAgo(24)
const corrected = daysAgo(12)

const signature = drawSignature()

/** All that is open of this kind of money, but for what was found in a day later on. */
export async function handOver({ date, branch, ask }: BranchDay, type: keyof typeof openSince): Promise<void> {
  await ask(
    branch.manager,
    '22:05',
    `select inkassatsiya_topshir($1, $2, days, $3, null)
     from (
       select array_agg(sana order by sana) as days from inkassatsiya_kunlar($1, $2, $4, $5)
       where topshirsa_boladi and holat = 'topshirilmagan' and ($6::date is null or sana <> $6)
     ) open
     where days is not null`,
    [branch.id, type, signature, dateAfter(date, -14), date, branch.name === 'Sergeli' && type === 'naxt' ? forgotten : null],
  )
}

/** Bank cash goes on most evenings, the rest once a week. The first week is closed as an old period. */
async function handOverInTheEvening(day: BranchDay): Promise<void> {
  if (day.date < dateAfter(day.firstDay, 7)) return
  for (const [type, since] of Object.entries(openSince) as [keyof typeof openSince, string][]) {
    const isUsual = type === 'naxt' ? day.randomFor('inkassatsiya').chance(85) : weekdayOf(day.date) === 1
    const isLast = day.date === dateAfter(since, -1)
    if (isLast || (isUsual && day.date < since)) await handOver(day, type)
  }
}

async function closeFirstWeek({ date, firstDay, director, ask }: Day): Promise<void> {
  if (date !== dateAfter(firstDay, 7)) return
  await ask(director, '09:40', 'select from inkassatsiya_eski_yopish($1, null, null, $2)', [
    dateAfter(date, -1),
    'Daftar bo‘yicha topshirilgan',
  ])
}

/** The director finds more cash in a day that has been handed over, and its rest is open again. */
async function correctSale({ date, director, branches: [branch], ask }: Day): Promise<void> {
  if (date !== dateAfter(corrected, 5)) return
  await ask(director, '10:20', 'update sales set naxt = naxt + 350000 where branch_id = $1 and sana = $2', [branch?.id, corrected])
}

export const demo: AreaDemo = {
  day: [
    { time: '09:40', inPharmacy: closeFirstWeek },
    { time: '10:20', inPharmacy: correctSale },
    { time: '22:05', inBranch: handOverInTheEvening },
  ],
}
