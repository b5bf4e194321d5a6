/** A calendar day, "YYYY-MM-DD". All helpers here go by the calendar of the device. */
export type DayKey = string
export type DateRange = { from: DayKey; to: DayKey }

export const MINUTE_MS = 60_000
export const DAY_MS = 24 * 60 * MINUTE_MS

export function formatYmd(moment: Date = new Date()): DayKey {
  const year = String(moment.getFullYear()).padStart(4, '0')
  return `${year}-${twoDigits(moment.getMonth() + 1)}-${twoDigits(moment.getDate())}`
}

export function todayYmd(): DayKey {
  return formatYmd()
}

/** The moment at which the day begins on this device. */
export function parseYmd(day: DayKey): Date {
  const [year = 0, month = 1, date = 1] = day.split('-').map(Number)
  return new Date(year, month - 1, date)
}

/** "09:30" or "09:30:00" as minutes since midnight. */
export function minutesOfDay(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number)
  return hours * 60 + minutes
}

/** "09:30:00" on that day. */
export function momentOn(day: DayKey, time: string): Date {
  const moment = parseYmd(day)
  moment.setHours(0, minutesOfDay(time))
  return moment
}

/** "DD.MM.YYYY" of a day key or a moment; the empty text for none. */
export function formatDateDmy(day?: Date | DayKey | null): string {
  if (!day) return ''
  const key = typeof day === 'string' && day.length === 10 ? day : formatYmd(new Date(day))
  return key.split('-').reverse().join('.')
}

/** "31.12" of a day key or a moment; the empty text for none. */
export const dayAndMonth = (day?: Date | DayKey | null): string => formatDateDmy(day).slice(0, 5)

/** "31.12.2026 09:05" by the device's clock; the empty text for none. */
export function formatDateTime(moment?: Date | string | number | null): string {
  const date = new Date(moment || Number.NaN)
  if (Number.isNaN(date.getTime())) return ''
  return `${formatDateDmy(date)} ${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}

/** "09:05" by the device's clock; the empty text for none. */
export const clockTime = (moment?: Date | string | number | null): string => formatDateTime(moment).slice(-5)

/** "01.12.2026 → 31.12.2026", or the only day. It stands beside figures: a week or a year does not begin on the same day on every page. */
export const rangeInWords = ({ from, to }: DateRange): string =>
  from === to ? formatDateDmy(from) : `${formatDateDmy(from)} → ${formatDateDmy(to)}`

/** "2026-12-01 — 2026-12-31", or the only day: for workbooks. */
export const joinDays = ({ from, to }: DateRange): string => (from === to ? from : `${from} — ${to}`)

/** Whether the text names a day that the calendar has. */
export function isValidIsoDate(text: string): boolean {
  return /^\d{4}-\d\d-\d\d$/.test(text) && formatYmd(parseYmd(text)) === text
}

// Counted in UTC, where every day has 24 hours.
export function addDays(day: DayKey, days: number): DayKey {
  return new Date(Date.parse(day) + days * DAY_MS).toISOString().slice(0, 10)
}

/** Above 0 when `to` is the later day. */
export function daysBetween(from: DayKey, to: DayKey): number {
  return (Date.parse(to) - Date.parse(from)) / DAY_MS
}

/** The first day of the week (a Monday), month, quarter or year in which the day lies. */
export function periodStart(unit: 'week' | 'month' | 'quarter' | 'year', day: DayKey): DayKey {
  const [year, month] = [day.slice(0, 4), Number(day.slice(5, 7))]
  if (unit === 'week') return addDays(day, -((new Date(day).getUTCDay() + 6) % 7))
  if (unit === 'month') return `${day.slice(0, 7)}-01`
  return unit === 'year' ? `${year}-01-01` : `${year}-${twoDigits(month - ((month - 1) % 3))}-01`
}

/** The same day of the year before; that of 29 February is 1 March. */
export const yearAgo = (date: Date): Date => new Date(date.getFullYear() - 1, date.getMonth(), date.getDate())

export function toDateRange({ from, to }: DateRange): { from: Date; to: Date } {
  return { from: parseYmd(from), to: parseYmd(to) }
}

export const DATE_PRESET_LABELS = {
  today: 'Bugun',
  yesterday: 'Kecha',
  last7: 'Oxirgi 7 kun',
  last30: 'Oxirgi 30 kun',
  month: 'Bu oy',
  year: 'Bu yil',
} as const

export type DatePreset = keyof typeof DATE_PRESET_LABELS

/**
 * Both ends count; "month" and "year" reach to the end of the period, past today. A component gives `now`, of `useToday`: without it the
 * compiler keeps the answer of the day on which the page was opened.
 */
export function getDateRangePreset(preset: DatePreset, now = new Date()): DateRange {
  const [year, month, date] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const daysAgo = (days: number) => formatYmd(new Date(year, month, date - days))
  const ranges: Record<DatePreset, DateRange> = {
    today: { from: daysAgo(0), to: daysAgo(0) },
    yesterday: { from: daysAgo(1), to: daysAgo(1) },
    last7: { from: daysAgo(6), to: daysAgo(0) },
    last30: { from: daysAgo(29), to: daysAgo(0) },
    month: { from: formatYmd(new Date(year, month, 1)), to: formatYmd(new Date(year, month + 1, 0)) },
    year: { from: formatYmd(new Date(year, 0, 1)), to: formatYmd(new Date(year, 11, 31)) },
  }
  return ranges[preset]
}

function twoDigits(value: number): string {
  return String(value).padStart(2, '0')
}
