import type { DayKey } from '#/core/days'
import { isDirector } from '#/core/session/roles'

const tashkentCalendar = new Intl.DateTimeFormat('en-US', { timeZone: 'Asia/Tashkent', year: 'numeric', month: '2-digit', day: '2-digit' })

/** The calendar day in Tashkent, wherever the device is. */
export function tashkentDate(moment: string | number | Date): DayKey {
  const parts = tashkentCalendar.formatToParts(new Date(moment))
  const part = (type: Intl.DateTimeFormatPartTypes) => parts.find((found) => found.type === type)?.value
  return `${part('year')}-${part('month')}-${part('day')}`
}

/** The shift day that the backend has set; records from before there was one belong to the day of their creation. */
export function shiftDateOf(record: { smena_sana?: DayKey | null; created_at: string }): DayKey {
  return record.smena_sana ?? tashkentDate(record.created_at)
}

/** For `or` of a backend read: the records of one shift day. */
export function shiftDayFilter(day: DayKey): string {
  const nextDay = new Date(`${day}T00:00:00Z`)
  nextDay.setUTCDate(nextDay.getUTCDate() + 1)
  const next = nextDay.toISOString().slice(0, 10)
  return `smena_sana.eq.${day},and(smena_sana.is.null,created_at.gte.${day}T00:00:00+05:00,created_at.lt.${next}T00:00:00+05:00)`
}

/** The day's sale closes the shift. Whoever works in it is asked before; the director is not. */
export function needsShiftConfirmation(role?: string | null): boolean {
  return !isDirector(role)
}
