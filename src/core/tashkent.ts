import type { DateRange, DayKey } from './days'

type Moment = string | number | Date

/** The whole country is five hours ahead of UTC, all year. */
const OFFSET_MS = 5 * 3600_000

const tashkentIso = (moment: Moment) => new Date(new Date(moment).getTime() + OFFSET_MS).toISOString()

/** The calendar day in Tashkent, wherever the device is. */
export const tashkentDate = (moment: Moment): DayKey => tashkentIso(moment).slice(0, 10)

/** The clock in Tashkent, "09:05". */
export const tashkentTime = (moment: Moment): string => tashkentIso(moment).slice(11, 16)

/** Calendar and clock in Tashkent, each as a text with its leading zeros. */
export function tashkentParts(moment: Moment) {
  const [year = '', month = '', day = '', hour = '', minute = '', second = ''] = tashkentIso(moment).split(/\D/)
  return { year, month, day, hour, minute, second }
}

/** The first and the last moment of a period of days in Tashkent, for the filters of a backend read. */
export function dayBounds(from: DayKey, to: DayKey): DateRange {
  return { from: `${from}T00:00:00+05:00`, to: `${to}T23:59:59.999+05:00` }
}
