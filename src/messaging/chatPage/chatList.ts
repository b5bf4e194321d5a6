import { type DayKey, formatDateDmy, formatDateTime } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { searchFor } from '#/core/textSearch'
import type { Chat, ChatKind, ChatLists } from './chatQueries'
import { type HeldMessages, messagesOf } from './heldMessages'

/** A choice of `useStaffChoices`, whose label tells namesakes apart. */
type Person = { value: string; label: string; role: string }

export type ChatEntry = {
  chat: Chat
  name: string
  subtitle: string
  isGroup: boolean
  unread: number
}

type ChatListInput = ChatLists & {
  userId: string
  people: readonly Person[]
  /** By chat; of most chats nothing is held. */
  held: ReadonlyMap<string, HeldMessages>
  /** Up to which moment this device has shown a chat, which the backend may not know yet. */
  shownUntil: ReadonlyMap<string, number>
}

const GROUP_WORDS: Partial<Record<ChatKind, string>> = { branch: 'Filial', global: 'Global' }

const timeOf = (moment: string | null | undefined): number => (moment ? Date.parse(moment) : 0)

/** The user's chats, the one written to last first; those without a message stand at the end. */
export function listChats({ userId, chats, members, people, held, shownUntil }: ChatListInput): ChatEntry[] {
  const byId = new Map(people.map((person) => [person.value, person]))
  const membersOf = groupBy(members, (member) => member.chat_id)
  const entries = chats.flatMap((chat): ChatEntry[] => {
    const inChat = membersOf.get(chat.id) ?? []
    const own = inChat.find((member) => member.user_id === userId)
    if (!own) return []
    const isGroup = chat.type !== 'private'
    const partner = isGroup ? undefined : inChat.find((member) => member.user_id !== userId)
    const person = byId.get(partner?.user_id ?? '')
    const readUntil = Math.max(timeOf(own.last_read_at), shownUntil.get(chat.id) ?? 0)
    return [
      {
        chat,
        name: partner ? (person?.label ?? "Noma'lum") : chat.name || 'Suhbat',
        subtitle: isGroup ? `${GROUP_WORDS[chat.type] ?? 'Guruh'} · ${inChat.length} a'zo` : (person?.role ?? ''),
        isGroup,
        unread: countUnread(chat, held.get(chat.id), userId, readUntil),
      },
    ]
  })
  return entries.sort((one, other) => timeOf(other.chat.last_message_at) - timeOf(one.chat.last_message_at))
}

function countUnread(chat: Chat, held: HeldMessages | undefined, userId: string, readUntil: number): number {
  const messages = messagesOf(held)
  const unread = messages.filter((message) => message.sender_id !== userId && timeOf(message.created_at) > readUntil).length
  // What came during a lost connection is not held, but the chat tells of it.
  const isMissing = timeOf(chat.last_message_at) > Math.max(readUntil, timeOf(messages.at(-1)?.created_at))
  return unread || Number(isMissing)
}

export function searchChats(entries: ChatEntry[], search: string): ChatEntry[] {
  const isFound = searchFor(search)
  return entries.filter(({ name }) => isFound(name))
}

/** Up to which moment a chat has been seen by who has it open. Told by its messages: the clock of a phone may be wrong. */
export function latestMoment(chat: Chat | undefined, held: HeldMessages | undefined): number {
  return Math.max(timeOf(chat?.last_message_at), timeOf(messagesOf(held).at(-1)?.created_at))
}

/** "12:41" of today, which comes from `useToday`, "30.12 12:41" of another day; the empty text for an unreadable time. */
export function formatChatTime(moment: string | null, today: DayKey): string {
  const [day, clock = ''] = formatDateTime(moment).split(' ')
  return day === formatDateDmy(today) ? clock : `${day?.slice(0, 5)} ${clock}`.trim()
}

export const formatCount = (count: number): string => (count > 99 ? '99+' : String(count))
