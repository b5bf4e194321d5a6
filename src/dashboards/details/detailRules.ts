import type { Absence } from '#/attendance/workTerms'
import { sumMoney } from '#/core/money'

const ROWS_SHOWN = 5

/** The rows of the last days, newest first. */
export function latestRows<Row extends { sana: string }>(rows: readonly Row[]): Row[] {
  return rows.toSorted((a, b) => b.sana.localeCompare(a.sana)).slice(0, ROWS_SHOWN)
}

/** The largest category first. */
export function sumByCategory(expenses: readonly { turi: string | null; miqdor: number }[]) {
  const categories = new Map<string, { category: string; count: number; total: number }>()
  for (const { turi, miqdor } of expenses) {
    const category = turi || 'Boshqa'
    const { count, total } = categories.get(category) ?? { count: 0, total: 0 }
    categories.set(category, { category, count: count + 1, total: sumMoney([total, miqdor]) })
  }
  return [...categories.values()].sort((a, b) => b.total - a.total)
}

/** `percent` of what was taken is profit; `perThousand` so'm of every thousand. */
export function profitShare(profit: number, taken: number) {
  return {
    isLoss: profit < 0,
    percent: taken > 0 ? (profit / taken) * 100 : 0,
    perThousand: Math.round((profit / Math.max(taken, 1)) * 1000),
  }
}

type Shift = { user_id: string; keldim_vaqt: string; ketdim_vaqt: string | null }

/** How many came in the period, how many should have, and who has not left yet. */
export function presence<Person extends { user_id: string | null; absence: Absence }>(staff: readonly Person[], shifts: readonly Shift[]) {
  const came = staff.filter((person) => shifts.some((shift) => shift.user_id === person.user_id))
  const atWork = came.flatMap((person) => {
    const shift = shifts.find((row) => row.user_id === person.user_id && !row.ketdim_vaqt)
    return shift ? { person, since: shift.keldim_vaqt } : []
  })
  return { came: came.length, missing: staff.filter((person) => person.absence === 'absent' && !came.includes(person)).length, atWork }
}
