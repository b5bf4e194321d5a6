/*
 * Checks the group, label and tone that a type and link give, and how moments are named relative
 * to a fixed day.
 */
import { expect, test } from 'vitest'
import { formatNotificationTime, notificationDayBucket, notificationGroupOf, notificationKindMeta } from './notificationKinds'

const today = '2026-03-01'

// Group and look are separate lookups: 'report' and 'reminder' have a group but no look of their
// own, so they get the neutral one. A link into the chat turns a debt into a message, but not a
// daily report.
test.each([
  ['DAILY_REPORT', null, 'report', 'Hisobot', 'primary'],
  ['daily_report', '/chat/1', 'report', 'Hisobot', 'primary'],
  ['report', null, 'report', 'Xabar', 'neutral'],
  ['request', '/requests', 'message', 'Xabar', 'gold'],
  ['debt', '/chat/1', 'message', 'Xabar', 'gold'],
  ['debt', '/my-debts', 'reminder', 'Qarz', 'warning'],
  ['reminder', null, 'reminder', 'Xabar', 'neutral'],
  ['success', null, 'system', 'Tasdiq', 'success'],
  ['system', null, 'system', 'Tizim', 'neutral'],
  [null, null, 'system', 'Xabar', 'neutral'],
])('a notification of type %s that leads to %s', (type, link, group, label, tone) => {
  expect(notificationGroupOf(type, link)).toBe(group)
  expect(notificationKindMeta(type, link)).toMatchObject({ label, tone })
})

// Months count from 0 in `Date`, so 2 is March. A moment after `today` also lands in 'Oldingi'.
test.each([
  [new Date(2026, 2, 1, 0, 0, 30), 'Bugun', 'bugun 00:00'],
  [new Date(2026, 1, 28, 23, 59), 'Kecha', 'kecha 23:59'],
  [new Date(2026, 1, 27, 9, 7), 'Oldingi', '27/02/2026 09:07'],
  [new Date(2026, 2, 2, 9, 7), 'Oldingi', '02/03/2026 09:07'],
])('%s is "%s" on the first of March', (moment, bucket, label) => {
  expect([notificationDayBucket(moment, today), formatNotificationTime(moment.toISOString(), today)]).toEqual([bucket, label])
})
