import { expect, test } from 'vitest'
import { formatChatTime, formatCount, listChats, searchChats } from './chatList'
import type { Chat, ChatMember } from './chatQueries'
import type { ChatMessage, HeldMessages } from './heldMessages'

const at = (minute: number) => new Date(Date.UTC(2026, 4, 1, 9, minute)).toISOString()

const chat = (id: string, entries: Partial<Chat> = {}): Chat => ({
  id,
  type: 'private',
  name: null,
  branch_id: null,
  created_by: null,
  last_message_text: null,
  last_message_at: null,
  ...entries,
})
const member = (chat_id: string, user_id: string, last_read_at: string | null = null): ChatMember => ({ chat_id, user_id, last_read_at })
const held = (...messages: [sender_id: string, minute: number][]): HeldMessages => ({
  read: messages.map(([sender_id, minute], place) => ({ id: String(place), sender_id, created_at: at(minute) }) as ChatMessage),
  arrived: [],
  isCurrent: true,
  hasOlder: false,
})

const people = [{ value: 'vali', label: 'Vali Aliyev', role: 'menejer' }]
const list = (chats: Chat[], members: ChatMember[], messages: [string, HeldMessages][] = [], shownUntil: [string, number][] = []) =>
  listChats({ userId: 'me', people, chats, members, held: new Map(messages), shownUntil: new Map(shownUntil) })

test('names a chat by its partner or its own name, and lists only those of the user', () => {
  const chats = [
    chat('old', { last_message_at: at(1) }),
    chat('empty', { type: 'group' }),
    chat('new', { type: 'branch', name: 'Chilonzor', last_message_at: at(9) }),
    chat('gone', { last_message_at: at(5) }),
    chat('foreign', { type: 'global' }),
  ]
  const members = [
    ...['old', 'empty', 'new', 'gone'].map((id) => member(id, 'me')),
    member('old', 'vali'),
    member('gone', 'deleted'),
    member('foreign', 'vali'),
  ]
  const entries = list(chats, members)
  expect(entries.map(({ name, subtitle }) => [name, subtitle])).toEqual([
    ['Chilonzor', "Filial · 1 a'zo"],
    ["Noma'lum", ''],
    ['Vali Aliyev', 'menejer'],
    ['Suhbat', "Guruh · 1 a'zo"],
  ])
  expect(searchChats(entries, 'VALI').map(({ name }) => name)).toEqual(['Vali Aliyev'])
})

test.each([
  { title: 'nothing was ever written', unread: 0 },
  { title: 'never read, nothing held', last: 5, unread: 1 },
  { title: 'read since', last: 5, read: 6, unread: 0 },
  {
    title: 'held messages of others count one by one',
    last: 5,
    read: 2,
    messages: held(['vali', 1], ['vali', 3], ['me', 4], ['vali', 5]),
    unread: 2,
  },
  { title: 'one of these came while the phone slept', last: 9, read: 5, messages: held(['vali', 5]), unread: 1 },
  { title: 'shown on this device, which the backend does not know yet', last: 5, shown: 5, messages: held(['vali', 5]), unread: 0 },
])('unread: $title', ({ last, read, messages, shown, unread }) => {
  const chats = [chat('a', { last_message_at: last ? at(last) : null })]
  const members = [member('a', 'me', read ? at(read) : null), member('a', 'vali')]
  const [entry] = list(chats, members, messages ? [['a', messages]] : [], shown ? [['a', Date.parse(at(shown))]] : [])
  expect(entry?.unread).toBe(unread)
})

test('writes times and counts shortly', () => {
  const today = '2026-05-02'
  expect(formatChatTime(new Date(2026, 4, 2, 9, 5).toISOString(), today)).toBe('09:05')
  expect(formatChatTime(new Date(2026, 4, 1, 9, 5).toISOString(), today)).toBe('01.05 09:05')
  expect(formatChatTime('soon', today)).toBe('')
  expect([formatCount(99), formatCount(100)]).toEqual(['99', '99+'])
})
