import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useRef, useState } from 'react'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { isTaken } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { dismissError, notify } from '#/core/ui/toast'
import { uploadChatImage } from './chatMedia'
import { chatMessagesQuery } from './chatQueries'
import { type ChatMessage, expectGap, messagesOf } from './heldMessages'

type NewMessage = Pick<ChatMessage, 'chat_id' | 'sender_id' | 'text' | 'image_url' | 'sticker' | 'message_type'>
type Content = Omit<NewMessage, 'chat_id' | 'sender_id'>
type Entry = NewMessage & {
  /** Tells a second "ha" from the first one that is tried again. */
  round: number
}
type Failed = Entry & { id: string }

const FEED_LIMIT_MS = 2000

type Drafts = Readonly<Record<string, string>>

/** The field is emptied only while it still holds what was sent. */
const withoutSent = (drafts: Drafts, { chat_id, text, message_type }: NewMessage): Drafts =>
  message_type === 'text' && drafts[chat_id]?.trim() === text ? { ...drafts, [chat_id]: '' } : drafts

type Options = {
  userId: string
  chatId: string | undefined
  /** Those that are held of it. */
  messages: readonly ChatMessage[]
  onSent: (chatId: string) => void
}

/** What is typed in each chat, and the way out of the device: one message at a time. */
export function useSendMessages({ userId, chatId = '', messages, onSent }: Options) {
  const client = useQueryClient()
  const [drafts, setDrafts] = useState<Drafts>({})
  const [isUploading, setIsUploading] = useState(false)
  const [failed, setFailed] = useState<readonly Failed[]>([])
  const rounds = useRef(new Map<string, number>())
  /** A "ha" that is written after a restart is another one. */
  const [opened] = useState(() => Date.now())
  const running = useRef<Promise<unknown>>(undefined)
  const awaited = useRef<{ id: string; arrive: (ok: true) => void }>(undefined)
  /** Pictures whose message has failed, by their file: chosen again, they are neither uploaded nor sent twice. */
  const uploaded = useRef(new Map<string, string>())

  async function store({ round, ...message }: Entry, id: string) {
    const arrival = new Promise<true>((arrive) => {
      awaited.current = { id, arrive }
    })
    const ok = (await Promise.race([storeMessage({ id, ...message }), arrival])) || isHeld(message.chat_id, id)
    setFailed((others) => [...others.filter((other) => other.id !== id), ...(ok ? [] : [{ id, round, ...message }])])
    if (ok) setTimeout(lookFor, FEED_LIMIT_MS, message.chat_id, id)
    return { ok }
  }
  // A message whose answer got lost keeps its id, also while others are sent.
  const { save, isSaving: isSending } = useSaveOnce(store, { name: 'message', about: 'itself' })

  const isHeld = (chat: string, messageId: string) =>
    messagesOf(client.getQueryData(chatMessagesQuery(userId, chat).queryKey)).some(({ id }) => id === messageId)

  /** The change feed brings one's own message too. While it is silent the chat is read: who does not see his message writes it again. */
  function lookFor(chat: string, messageId: string) {
    if (isHeld(chat, messageId)) return
    const { queryKey } = chatMessagesQuery(userId, chat)
    client.setQueryData(queryKey, (held) => held && expectGap(held))
    void client.refetchQueries({ queryKey, type: 'active' })
  }

  const changeText = (text: string) => setDrafts((current) => ({ ...current, [chatId]: text }))

  async function send(message: NewMessage): Promise<boolean> {
    if (running.current) return false
    const sending = save({ ...message, round: rounds.current.get(message.chat_id) ?? opened })
    running.current = sending
    const result = await sending
    running.current = undefined
    if (!result?.ok) {
      notify.error('Xabar yuborilmadi')
      return false
    }
    setDrafts((current) => withoutSent(current, message))
    onSent(message.chat_id)
    return true
  }

  /** What is typed, or the content given. */
  async function sendChatMessage(content?: Content): Promise<void> {
    const text = (drafts[chatId] ?? '').trim()
    const message = content ?? { text, image_url: null, sticker: null, message_type: 'text' }
    if (!chatId || !userId || !(message.text || message.image_url || message.sticker)) return
    await send({ chat_id: chatId, sender_id: userId, ...message })
  }

  /** The picture belongs to the chat in which it was chosen, whatever is opened while it is on its way. */
  async function sendImage(file: File): Promise<void> {
    if (!chatId || !userId) return
    if (!file.type.startsWith('image/')) return notify.error('Faqat rasm')
    const name = [chatId, file.name, file.size, file.lastModified].join()
    setIsUploading(true)
    const path = uploaded.current.get(name) ?? (await uploadChatImage(file, userId))
    setIsUploading(false)
    if (!path) return notify.error("Yuklab bo'lmadi")
    uploaded.current.set(name, path)
    while (running.current) await running.current
    const isSent = await send({ chat_id: chatId, sender_id: userId, text: null, image_url: path, sticker: null, message_type: 'image' })
    if (isSent) uploaded.current.delete(name)
  }

  // What stands in the chat is sent, however long the answer takes.
  useEffect(() => {
    if (messages.some(({ id }) => id === awaited.current?.id)) awaited.current?.arrive(true)
  }, [messages])

  // A message that seemed lost stands in the chat after all: only its answer had got lost.
  const arrived = failed.find((message) => messages.some(({ id }) => id === message.id))
  useEffect(() => {
    if (!arrived) return
    setFailed((others) => others.filter((other) => other !== arrived))
    rounds.current.set(arrived.chat_id, arrived.round + 1)
    dismissError()
    setDrafts((current) => withoutSent(current, arrived))
  }, [arrived])

  return { text: drafts[chatId] ?? '', changeText, sendChatMessage, sendImage, isSending, isUploading }
}

type StoredMessage = Pick<Database['public']['Tables']['messages']['Insert'], 'id'> & NewMessage

/** An attempt that got no answer may have arrived: the id is taken then, and that is a success. */
async function storeMessage(message: StoredMessage): Promise<boolean> {
  try {
    const { error } = await withTimeout(backendClient.from('messages').insert(message))
    if (error && !isTaken(error)) throw error
    return true
  } catch (error) {
    logFailure('sendChatMessage', error)
    return false
  }
}
