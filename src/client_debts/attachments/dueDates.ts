import { addDays, type DayKey, formatYmd, parseYmd } from '#/core/days'

/** The same day of the next month, or its last one when it is shorter. */
function monthLater(day: DayKey): DayKey {
  const date = parseYmd(day)
  const [year, next] = [date.getFullYear(), date.getMonth() + 1]
  const lastDay = new Date(year, next + 1, 0).getDate()
  return formatYmd(new Date(year, next, Math.min(date.getDate(), lastDay)))
}

/** When debts are usually due. */
export const dueQuickPicks = (today: DayKey) => [
  { label: '1 hafta', day: addDays(today, 7) },
  { label: '15 kun', day: addDays(today, 15) },
  { label: '1 oy', day: monthLater(today) },
]
