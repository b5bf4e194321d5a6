import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages, logFailure, withTimeout } from '#/core/backend/requests'
import { type ChatMessage, type HeldMessages, PAGE_SIZE, takeNewestPage } from './heldMessages'

type Tables = Database['public']['Tables']
export type ChatKind = Tables['chats']['Row']['type']
export type Chat = Omit<Tables['chats']['Row'], 'pharmacy_id'>
export type ChatMember = Omit<Tables['chat_members']['Row'], 'pharmacy_id'>
export type ChatLists = { chats: Chat[]; members: ChatMember[] }

/** The chats of the user and all their members. */
export const chatListsQuery = (userId: string) =>
  queryOptions({
    queryKey: ['chats', userId],
    queryFn: async (): Promise<ChatLists> => {
      const [chats, members] = await Promise.all([
        fetchAllPages((first, last) =>
          backendClient
            .from('chats')
            .select('id, type, name, branch_id, created_by, last_message_text, last_message_at')
            .order('last_message_at', { ascending: false, nullsFirst: false })
            .order('id')
            .range(first, last),
        ),
        fetchAllPages((first, last) =>
          backendClient.from('chat_members').select('chat_id, user_id, last_read_at').order('chat_id').order('user_id').range(first, last),
        ),
      ])
      return { chats, members }
    },
    // Nobody tells of changes while the page is closed.
    refetchOnMount: 'always',
  })

/** At most a page, the newest first. */
async function readMessages(chatId: string, before?: ChatMessage): Promise<ChatMessage[]> {
  let messages = backendClient
    .from('messages')
    .select('id, chat_id, sender_id, text, image_url, sticker, message_type, created_at')
    .eq('chat_id', chatId)
  if (before) messages = messages.lt('created_at', before.created_at)
  const { data } = await messages.order('created_at', { ascending: false }).limit(PAGE_SIZE).throwOnError()
  return data
}

export const allMessagesKey = (userId: string) => ['chatMessages', userId] as const

/** What is held of a chat's messages. A read brings the newest page and joins it with the rest; while nothing is missing there is none. */
export const chatMessagesQuery = (userId: string, chatId: string) =>
  queryOptions({
    queryKey: [...allMessagesKey(userId), chatId] as const,
    queryFn: async ({ client, queryKey }): Promise<HeldMessages> => {
      const page = await readMessages(chatId)
      return takeNewestPage(client.getQueryData<HeldMessages>(queryKey), page)
    },
    staleTime: ({ state }) => (state.data?.isCurrent ? Number.POSITIVE_INFINITY : 0),
  })

export const readOlderMessages = (oldest: ChatMessage): Promise<ChatMessage[]> => readMessages(oldest.chat_id, oldest)

/** A failure only leaves the chat unread on the backend until the next time. */
export async function markChatRead(chatId: string): Promise<void> {
  try {
    await withTimeout(backendClient.rpc('mark_chat_read', { _chat_id: chatId }).throwOnError())
  } catch (error) {
    logFailure('markChatRead', error)
  }
}
