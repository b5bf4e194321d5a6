import { formatYmd, parseYmd } from '#/core/days'

/** In the order in which they are shown. */
const RECENCY_LABELS = {
  today: 'Bugun',
  yesterday: 'Kecha',
  week: 'Shu hafta',
  month: 'Shu oy',
  older: 'Eskiroq',
} as const

export type Recency = keyof typeof RECENCY_LABELS
export type DateValue = Date | string | number | null | undefined

/** Sorts dates by how long ago they were at that moment. By the calendar of the device; weeks start on Monday. */
export function recencyAt(now: Date): (value: DateValue) => Recency {
  const daysAgo = (days: number) => formatYmd(new Date(now.getFullYear(), now.getMonth(), now.getDate() - days))
  const [today, yesterday, monday] = [daysAgo(0), daysAgo(1), daysAgo((now.getDay() + 6) % 7)]
  const firstOfMonth = daysAgo(now.getDate() - 1)
  return (value) => {
    const moment = toMoment(value)
    if (Number.isNaN(moment.getTime())) return 'older'
    const day = formatYmd(moment)
    if (day === today) return 'today'
    if (day === yesterday) return 'yesterday'
    if (day >= monday) return 'week'
    return day >= firstOfMonth ? 'month' : 'older'
  }
}

function toMoment(value: DateValue): Date {
  // The platform reads a bare day as midnight in Greenwich.
  if (typeof value === 'string' && /^\d{4}-\d\d-\d\d$/.test(value)) return parseYmd(value)
  return new Date(value ?? Number.NaN)
}

export function groupByRecency<Item>(items: readonly Item[], getDate: (item: Item) => DateValue, now: Date) {
  const recencyOf = recencyAt(now)
  const groups: Record<Recency, Item[]> = { today: [], yesterday: [], week: [], month: [], older: [] }
  for (const item of items) groups[recencyOf(getDate(item))].push(item)
  const keys = Object.keys(RECENCY_LABELS) as Recency[]
  return keys.filter((key) => groups[key].length > 0).map((key) => ({ key, label: RECENCY_LABELS[key], items: groups[key] }))
}
