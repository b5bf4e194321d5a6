import { addDays, type DateRange, type DayKey, formatYmd, momentOn } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'

/** Nobody is missed before his hire day. Who has none is expected from the first day of the period on. */
export function expectedSince(firstDay: DayKey, hiredAt: string | null | undefined): DayKey {
  const hireDay = hiredAt ? tashkentDate(hiredAt) : firstDay
  return hireDay > firstDay ? hireDay : firstDay
}

/** Nobody is missed today before his own hours begin. */
export function expectedUntil(now: Date, workStart: string): DayKey {
  const today = formatYmd(now)
  return now < momentOn(today, workStart) ? addDays(today, -1) : today
}

export function listDays({ from, to }: DateRange): DayKey[] {
  const days: DayKey[] = []
  for (let day = from; day <= to; day = addDays(day, 1)) days.push(day)
  return days
}

export type Leave = { boshlanish_sana: DayKey; tugash_sana: DayKey }

/** All days of each leave, also those outside the period that was asked for. */
export const leaveDaysOf = (leaves: readonly Leave[]): ReadonlySet<DayKey> =>
  new Set(leaves.flatMap(({ boshlanish_sana, tugash_sana }) => listDays({ from: boshlanish_sana, to: tugash_sana })))
