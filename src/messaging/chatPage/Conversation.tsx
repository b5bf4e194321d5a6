import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ArrowLeft } from 'lucide-react'
import { type ReactNode, useRef, useState } from 'react'
import { logFailure } from '#/core/backend/requests'
import type { NamesById } from '#/core/query/referenceData'
import { Button } from '#/core/ui/Button'
import { FailedState } from '#/core/ui/FailedState'
import { PageTitle } from '#/core/ui/PageTitle'
import { Spinner } from '#/core/ui/Spinner'
import { useKeyboardInset } from '#/core/ui/useKeyboardInset'
import { ChatAvatar } from './ChatAvatar'
import type { ChatEntry } from './chatList'
import { chatMessagesQuery, readOlderMessages } from './chatQueries'
import { messagesOf, takeOlderPage } from './heldMessages'
import { MessageBubble } from './MessageBubble'
import { useStayAtEnd } from './useStayAtEnd'

type ConversationProps = {
  chatId: string
  userId: string
  /** Nothing while a new chat is not in the list yet. */
  entry: ChatEntry | undefined
  names: NamesById
  onBack: () => void
  /** Where one writes. */
  children: ReactNode
}

export function Conversation({ chatId, userId, entry, names, onBack, children }: ConversationProps) {
  const keyboard = useKeyboardInset()
  const { data: held, isFetching, refetch } = useQuery(chatMessagesQuery(userId, chatId))
  const { loadOlderMessages, isLoadingOlder } = useOlderMessages(userId, chatId)
  const messages = messagesOf(held)
  const [box, list] = useStayAtEnd(messages)
  const isRead = held?.read !== undefined

  return (
    <section
      aria-label={entry?.name ?? 'Suhbat'}
      className="fixed inset-x-0 top-(--top-bar) bottom-(--bottom-menu,0px) z-20 flex flex-col bg-page md:left-64 lg:static lg:overflow-hidden lg:rounded-card lg:border"
      style={keyboard ? { bottom: keyboard } : undefined}
    >
      <header className="flex items-center gap-2.5 border-b px-4 pb-2.5 lg:bg-surface lg:pt-2.5">
        <Button variant="outline" size="icon" aria-label="Orqaga" onClick={onBack} className="lg:hidden">
          <ArrowLeft aria-hidden />
        </Button>
        {entry && (
          <>
            <PageTitle>{entry.name}</PageTitle>
            <ChatAvatar name={entry.name} isGroup={entry.isGroup} />
            <div className="min-w-0 flex-1">
              <h1 className="wrap-anywhere line-clamp-2 font-bold text-lg/[1.2]">{entry.name}</h1>
              <p className="truncate text-ink-3 text-sm first-letter:uppercase">{entry.subtitle}</p>
            </div>
          </>
        )}
      </header>
      <div ref={box} className="relative min-h-0 flex-1 overflow-y-auto overscroll-contain [overflow-anchor:none]">
        <ul ref={list} className="flex min-h-full flex-col justify-end gap-2 px-4 py-3">
          {held?.hasOlder && (
            <li className="self-center">
              <Button variant="quiet" size="small" busy={isLoadingOlder} onClick={loadOlderMessages}>
                Eskilarini yuklash
              </Button>
            </li>
          )}
          {!isRead && (
            <li className="m-auto">
              {isFetching ? <Spinner label="Yuklanmoqda" /> : <FailedState title="Xabarlar yuklanmadi" onRetry={() => void refetch()} />}
            </li>
          )}
          {isRead && messages.length === 0 && <li className="m-auto text-ink-3">Suhbatni boshlang 👋</li>}
          {messages.map((message) => {
            const isOwn = message.sender_id === userId
            const sender = entry?.isGroup && !isOwn ? (names.get(message.sender_id) ?? "Noma'lum") : undefined
            return <MessageBubble key={message.id} message={message} isOwn={isOwn} sender={sender} />
          })}
          {isRead && !held.isCurrent && !isFetching && (
            <li className="flex flex-wrap items-center justify-center gap-x-2 self-center text-ink-3 text-sm">
              Yangi xabarlar yuklanmadi
              <Button variant="link" size="small" onClick={() => void refetch()}>
                Qayta urinish
              </Button>
            </li>
          )}
        </ul>
      </div>
      {children}
    </section>
  )
}

function useOlderMessages(userId: string, chatId: string) {
  const client = useQueryClient()
  const [isLoadingOlder, setIsLoadingOlder] = useState(false)
  const isBusy = useRef(false)

  async function loadOlderMessages() {
    const { queryKey } = chatMessagesQuery(userId, chatId)
    const oldest = client.getQueryData(queryKey)?.read?.[0]
    if (!oldest || isBusy.current) return
    isBusy.current = true
    setIsLoadingOlder(true)
    try {
      const page = await readOlderMessages(oldest)
      client.setQueryData(queryKey, (held) => held && takeOlderPage(held, oldest, page))
    } catch (error) {
      logFailure('loadOlderMessages', error)
    }
    isBusy.current = false
    setIsLoadingOlder(false)
  }
  return { loadOlderMessages, isLoadingOlder }
}
