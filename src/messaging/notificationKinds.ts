/*
 * Decides how a notification is grouped, what icon, label and tone it gets, and how its moment is
 * worded. Type and link together give the group, and the look depends on that group first: a
 * message has one fixed look, and the other types are looked up in a table. The wording of a time
 * rests on the same day bucket that is exported for grouping by day, so the two agree.
 */
import {
  Banknote,
  Bell,
  CircleCheck,
  FileChartColumn,
  HandCoins,
  type LucideIcon,
  MessageSquare,
  Settings,
  TriangleAlert,
} from 'lucide-react'
import { type DayKey, formatDateTime, parseYmd } from '#/core/days'
import type { Tone } from '#/core/ui/Badge'
import { recencyAt } from '#/core/ui/recency'

type MaybeText = string | null | undefined

/** The groups by which the inbox filters. */
export type NotificationKind = 'report' | 'message' | 'reminder' | 'system'

/**
 * Keys must be in lower case, because the type is lowered before the lookup: 'DAILY_REPORT' finds
 * 'daily_report'.
 */
const GROUPS: ReadonlyMap<string, NotificationKind> = new Map([
  ['daily_report', 'report'],
  ['report', 'report'],
  ['request', 'message'],
  ['message', 'message'],
  ['chat', 'message'],
  ['loan', 'reminder'],
  ['debt', 'reminder'],
  ['salary', 'reminder'],
  ['warning', 'reminder'],
  ['alert', 'reminder'],
  ['reminder', 'reminder'],
])

/** Many write notifications; what nobody knows here is the system's. Whatever leads into the chat is a message. */
export function notificationGroupOf(type: MaybeText, link: MaybeText): NotificationKind {
  const group = GROUPS.get((type ?? '').toLowerCase()) ?? 'system'
  // A report keeps its group even when it links into the chat.
  return group !== 'report' && link?.startsWith('/chat') ? 'message' : group
}

type NotificationKindMeta = { icon: LucideIcon; label: string; tone: Tone }

const MESSAGE: NotificationKindMeta = { icon: MessageSquare, label: 'Xabar', tone: 'gold' }
const DEBT: NotificationKindMeta = { icon: HandCoins, label: 'Qarz', tone: 'warning' }
const REMINDER: NotificationKindMeta = { icon: TriangleAlert, label: 'Eslatma', tone: 'destructive' }
const OTHER: NotificationKindMeta = { icon: Bell, label: 'Xabar', tone: 'neutral' }

/**
 * Types of the message group need no entry, since they are answered before this table is asked.
 * 'report' and 'reminder' have none either and look like `OTHER`.
 */
const LOOKS: ReadonlyMap<string, NotificationKindMeta> = new Map([
  ['daily_report', { icon: FileChartColumn, label: 'Hisobot', tone: 'primary' }],
  ['loan', DEBT],
  ['debt', DEBT],
  ['salary', { icon: Banknote, label: 'Oylik', tone: 'success' }],
  ['warning', REMINDER],
  ['alert', REMINDER],
  ['success', { icon: CircleCheck, label: 'Tasdiq', tone: 'success' }],
  ['system', { icon: Settings, label: 'Tizim', tone: 'neutral' }],
])

export function notificationKindMeta(type: MaybeText, link: MaybeText): NotificationKindMeta {
  // Must come before the table: a 'debt' that links to '/chat/1' would otherwise look like a debt
  // while being filtered as a message.
  if (notificationGroupOf(type, link) === 'message') return MESSAGE
  return LOOKS.get((type ?? '').toLowerCase()) ?? OTHER
}

/**
 * `as const` keeps the exact strings, which the return type of `notificationDayBucket` requires.
 */
const DAY_BUCKETS = { today: 'Bugun', yesterday: 'Kecha' } as const

/** By the calendar of the device; `today` comes from `useToday`. */
export function notificationDayBucket(moment: string | number | Date, today: DayKey): 'Bugun' | 'Kecha' | 'Oldingi' {
  const recency = recencyAt(parseYmd(today))(moment)
  // Whatever is neither today nor yesterday counts as earlier, days still to come included.
  return recency === 'today' || recency === 'yesterday' ? DAY_BUCKETS[recency] : 'Oldingi'
}

/** "bugun 09:07", "kecha 09:07" or "05/01/2024 09:07" */
export function formatNotificationTime(moment: string | number | Date, today: DayKey): string {
  const bucket = notificationDayBucket(moment, today)
  // Relies on the date and the time being separated by a space. "27.02.2026 09:07" splits into two
  // parts, and the date then becomes "27/02/2026"; for today and yesterday only the time is used.
  const [day = '', time = ''] = formatDateTime(moment).split(' ')
  return `${bucket === 'Oldingi' ? day.replaceAll('.', '/') : bucket.toLowerCase()} ${time}`
}
