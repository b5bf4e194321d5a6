import { beforeEach, expect, test, vi } from 'vitest'
import { todayYmd } from '#/core/days'
import { createInbox, type InboxRow, PAGE_SIZE } from './inbox'
import { type InboxFilter, inboxSections } from './inboxList'

const rowOf = (id: number, more: Partial<InboxRow> = {}): InboxRow => ({
  id: String(id),
  title: `Xabar ${id}`,
  message: null,
  is_read: false,
  link: null,
  type: 'info',
  created_at: new Date().toISOString(),
  ...more,
})

/** The backend's rows, the newest first. */
let stored: InboxRow[]
let isDown: boolean
const readPage = vi.fn(async (offset: number) => {
  const page = stored.slice(offset, offset + PAGE_SIZE)
  await Promise.resolve()
  if (isDown) throw new Error('no network')
  return page
})
const numbers = (from: number, to: number) => Array.from({ length: from - to + 1 }, (_, i) => from - i)
const store = (...ids: number[]) => {
  stored = ids.map((id) => rowOf(id))
}

let inbox: ReturnType<typeof createInbox>
const shown = () => inbox.getState().rows?.map(({ id }) => Number(id))
const settle = () => expect.poll(() => inbox.getState().isLoading).toBe(false)

beforeEach(async () => {
  isDown = false
  readPage.mockClear()
  store(...numbers(40, 1))
  inbox = createInbox(readPage)
  inbox.readNewest()
  await settle()
})

test('pages follow each other, and the end is known by a short one', async () => {
  inbox.receive({ eventType: 'INSERT', new: rowOf(41) })
  stored.unshift(rowOf(41))
  inbox.readOlder()
  inbox.readOlder() // the end of the list reports twice
  await settle()
  expect(shown()).toEqual(numbers(41, 1))
  expect(readPage.mock.calls).toEqual([[0], [21]])
  inbox.readOlder()
  await settle()
  expect(inbox.getState().hasMore).toBe(false)
})

test.each([
  ['some', 45, numbers(45, 1)],
  ['more than a page', 65, numbers(65, 46)],
])('%s came while the phone slept, and one was deleted', async (_, newest, expected) => {
  inbox.readOlder()
  await settle()
  stored = numbers(newest, 1).flatMap((id) => (id === 38 ? [] : [rowOf(id)]))
  inbox.readNewest()
  await settle()
  expect(shown()).toEqual(expected.filter((id) => id !== 38))
  expect(inbox.getState().hasMore).toBe(true)
})

test('what happens during a read holds, although the page does not know of it', async () => {
  inbox.readNewest()
  inbox.receive({ eventType: 'INSERT', new: rowOf(41) })
  inbox.receive({ eventType: 'UPDATE', new: rowOf(40, { is_read: true }) })
  inbox.receive({ eventType: 'DELETE', old: { id: '39' } })
  await settle()
  expect(shown()?.slice(0, 3)).toEqual([41, 40, 38])
  expect(inbox.getState().rows?.[1]?.is_read).toBe(true)
})

test('a failed read leaves what was read, and a later one goes on', async () => {
  isDown = true
  inbox.readOlder()
  await settle()
  expect([shown()?.length, inbox.getState().isFailed]).toEqual([20, true])
  isDown = false
  inbox.readOlder()
  await settle()
  expect([shown()?.length, inbox.getState().isFailed]).toEqual([40, false])
})

test('rows are unread again when marking them has failed, but for those that the backend reports as read', async () => {
  const unread = () => inbox.getState().rows?.filter(({ is_read }) => !is_read).length
  const marking = inbox.markAllRead(async () => {
    expect(unread()).toBe(0)
    inbox.receive({ eventType: 'UPDATE', new: rowOf(40, { is_read: true }) })
    throw new Error('no answer')
  })
  await marking
  expect(unread()).toBe(19)
})

test.each<[InboxFilter, string, string[]]>([
  ['all', '', ['1', '2', '3', '4']],
  ['all', ' QARZ ', ['2']],
  ['unread', '', ['1', '2', '4']],
  ['reminder', '', ['2']],
  ['message', '', ['3']],
])('the filter "%s" with the search "%s"', (filter, search, ids) => {
  const rows = [
    rowOf(1, { type: 'system' }),
    rowOf(2, { type: 'loan', message: "Qarz to'landi" }),
    rowOf(3, { type: 'loan', link: '/chat', is_read: true }),
    rowOf(4, { type: 'daily_report', created_at: '2020-01-01T00:00:00Z' }),
  ]
  const sections = inboxSections(rows, filter, search, todayYmd())
  expect(sections.flatMap(([, found]) => found.map(({ id }) => id))).toEqual(ids)
  expect(sections.map(([day]) => day)).toEqual(ids.includes('4') ? ['Bugun', 'Oldingi'] : ['Bugun'])
})
