import { addDays, type DayKey, daysBetween, formatDateDmy } from '#/core/days'
import { isDirector } from '#/core/session/roles'
import { tashkentDate } from '#/core/tashkent'

/** The shift day that the backend has set; records from before there was one belong to the day of their creation. */
export function shiftDateOf(record: { smena_sana?: DayKey | null; created_at: string }): DayKey {
  return record.smena_sana ?? tashkentDate(record.created_at)
}

/** For `or` of a backend read: the records of one shift day. */
export function shiftDayFilter(day: DayKey): string {
  const next = addDays(day, 1)
  return `smena_sana.eq.${day},and(smena_sana.is.null,created_at.gte.${day}T00:00:00+05:00,created_at.lt.${next}T00:00:00+05:00)`
}

/** The day's sale closes the shift. Whoever works in it is asked before; the director is not. */
export function needsShiftConfirmation(role?: string | null): boolean {
  return !isDirector(role)
}

/** Which takings lie in the drawer and are not entered. `since` is the first day that owes a sale, and only a week is known. */
export function nameMissingSale(since: DayKey, today: DayKey): string {
  if (since > today) return 'Keyingi smena savdosi hali'
  const isForgotten = since < today && daysBetween(since, today) < 6
  return isForgotten ? `${formatDateDmy(since)}dan beri savdo` : 'Bugungi savdo hali'
}
