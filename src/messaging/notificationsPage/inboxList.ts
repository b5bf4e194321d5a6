import type { DayKey } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { searchFor } from '#/core/textSearch'
import { type NotificationKind, notificationDayBucket, notificationGroupOf } from '../notificationKinds'
import type { InboxRow } from './inbox'

export type InboxFilter = 'all' | 'unread' | Exclude<NotificationKind, 'system'>

/** What the system tells has no filter of its own. */
export const INBOX_FILTERS: readonly { value: InboxFilter; label: string }[] = [
  { value: 'all', label: 'Hammasi' },
  { value: 'unread', label: "O'qilmagan" },
  { value: 'report', label: 'Hisobotlar' },
  { value: 'message', label: 'Xabarlar' },
  { value: 'reminder', label: 'Eslatmalar' },
]

function passes(row: InboxRow, filter: InboxFilter): boolean {
  if (filter === 'all') return true
  return filter === 'unread' ? !row.is_read : notificationGroupOf(row.type, row.link) === filter
}

/** The rows that are shown, by the day's heading. */
export function inboxSections(rows: readonly InboxRow[], filter: InboxFilter, search: string, today: DayKey) {
  const isFound = searchFor(search)
  const shown = rows.filter((row) => passes(row, filter) && isFound(row.title, row.message))
  return [...groupBy(shown, ({ created_at }) => notificationDayBucket(created_at, today))]
}
