import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { openFeed } from '#/core/query/changeFeed'
import { profilesLiteQuery } from '#/core/query/referenceData'
import { throttle } from '#/core/query/throttle'
import { uuid } from '#/core/uuid'
import { allMessagesKey, type ChatMember, chatListsQuery, chatMessagesQuery } from './chatQueries'
import { addLiveMessage, type ChatMessage, expectGap, type HeldMessages } from './heldMessages'

const PAUSE_MS = 1200

/** Keeps chats, members and messages current while the page is open. */
export function useChatFeed(userId: string): void {
  const client = useQueryClient()

  useEffect(() => {
    if (!userId) return
    const { queryKey } = chatListsQuery(userId)
    const messages = { queryKey: allMessagesKey(userId) }

    // One read after another: in a lively chat on a slow network each would otherwise be cancelled by the next.
    let isReading = false
    let isOutdated = false
    async function readLists() {
      isOutdated = true
      if (isReading) return
      isReading = true
      while (isOutdated) {
        isOutdated = false
        const isFirst = client.getQueryData(queryKey) === undefined
        await client.refetchQueries({ queryKey })
        // It has joined the read that was on its way, whose answer may be older than the change.
        if (isFirst && client.getQueryData(queryKey) !== undefined) await client.refetchQueries({ queryKey })
      }
      isReading = false
    }
    const lists = throttle(() => void readLists(), PAUSE_MS)

    const markGaps = () => client.setQueriesData<HeldMessages>(messages, expectGap)
    function catchUp() {
      lists.request()
      markGaps()
      void client.refetchQueries({ ...messages, type: 'active' })
    }

    /** Somebody who was hired while the page is open has no name on it yet. */
    function greet(person: string) {
      const isKnown = client.getQueryData(profilesLiteQuery.queryKey)?.some(({ user_id }) => user_id === person)
      if (!isKnown) void client.invalidateQueries(profilesLiteQuery)
    }

    const channel = backendClient
      .channel(`chat-page-rt-${uuid()}`)
      .on('postgres_changes', { event: '*', schema: 'public', table: 'chats' }, lists.request)
      .on<ChatMember>('postgres_changes', { event: '*', schema: 'public', table: 'chat_members' }, (change) => {
        if (change.eventType === 'INSERT') greet(change.new.user_id)
        lists.request()
      })
      .on<ChatMessage>('postgres_changes', { event: 'INSERT', schema: 'public', table: 'messages' }, ({ new: message }) => {
        client.setQueryData(chatMessagesQuery(userId, message.chat_id).queryKey, (held) => addLiveMessage(held, message))
      })
    const close = openFeed(channel, catchUp, (error) => console.warn('chat realtime subscribe failed', error))
    const stopListening = onLifecycle((event) => event === 'resume' && catchUp())
    return () => {
      stopListening()
      close()
      lists.cancel()
      markGaps()
    }
  }, [client, userId])
}
