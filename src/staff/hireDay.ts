import type { DayKey } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'

/** Nobody is missed before his hire day. Who has none is expected from the first day of the period on. */
export function expectedSince(firstDay: DayKey, hiredAt: string | null | undefined): DayKey {
  const hireDay = hiredAt ? tashkentDate(hiredAt) : firstDay
  return hireDay > firstDay ? hireDay : firstDay
}
