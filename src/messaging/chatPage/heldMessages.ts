import type { Database } from '#/core/backend/database'

export type ChatMessage = Omit<Database['public']['Tables']['messages']['Row'], 'pharmacy_id'>

export const PAGE_SIZE = 50

/** The messages of one chat that are on the device. */
export type HeldMessages = {
  /** Without a gap, the oldest first; nothing until the newest page was read. */
  read?: readonly ChatMessage[]
  /** What the change feed has brought since then, while messages before it may be missing. */
  arrived: readonly ChatMessage[]
  /** Nothing is missing at the end: what the feed brings now belongs behind `read`. */
  isCurrent: boolean
  hasOlder: boolean
}

const nothing: HeldMessages = { arrived: [], isCurrent: false, hasOlder: false }

/** The oldest first. */
export const messagesOf = ({ read = [], arrived }: HeldMessages = nothing): readonly ChatMessage[] =>
  arrived.length > 0 ? [...read, ...arrived] : read

export function addLiveMessage(held: HeldMessages = nothing, message: ChatMessage): HeldMessages {
  if (messagesOf(held).some(({ id }) => id === message.id)) return held
  if (held.isCurrent) return { ...held, read: [...(held.read ?? []), message] }
  return { ...held, arrived: [...held.arrived, message] }
}

/** The connection was away: from here on the end of the list is not certain. */
export const expectGap = (held: HeldMessages = nothing): HeldMessages => ({ ...held, isCurrent: false })

/**
 * Takes the newest page, the newest message first. A page that holds none of the known messages takes their place, or those between
 * would never be read. What has arrived during the read stays behind it.
 */
export function takeNewestPage(held: HeldMessages = nothing, page: readonly ChatMessage[]): HeldMessages {
  const ids = new Set(page.map(({ id }) => id))
  const isOutside = ({ id }: ChatMessage) => !ids.has(id)
  const known = held.read ?? []
  const isJoined = !known.every(isOutside)
  const before = isJoined ? known.filter(isOutside) : []
  return {
    read: [...before, ...page.toReversed(), ...held.arrived.filter(isOutside)],
    arrived: [],
    isCurrent: true,
    hasOlder: isJoined ? held.hasOlder : page.length === PAGE_SIZE,
  }
}

/** Takes the page before `oldest`, the newest message first. It fits nowhere when a newer page has taken that one's place meanwhile. */
export function takeOlderPage(held: HeldMessages, oldest: ChatMessage, page: readonly ChatMessage[]): HeldMessages {
  if (held.read?.[0]?.id !== oldest.id) return held
  return { ...held, read: [...page.toReversed(), ...held.read], hasOlder: page.length === PAGE_SIZE }
}
