import { useQueries, useQuery } from '@tanstack/react-query'
import { MessagesSquare } from 'lucide-react'
import { Suspense, useEffect, useRef, useState } from 'react'
import { useLocation, useNavigate } from 'react-router'
import { hasPageBehind } from '#/core/hasPageBehind'
import { profilesLiteQuery, useStaffChoices, useStaffNames } from '#/core/query/referenceData'
import { useAuth } from '#/core/session/useAuth'
import { EmptyState } from '#/core/ui/EmptyState'
import { lazyDialog } from '#/core/ui/lazyDialog'
import { ChatList } from './chatPage/ChatList'
import { Composer } from './chatPage/Composer'
import { Conversation } from './chatPage/Conversation'
import { latestMoment, listChats } from './chatPage/chatList'
import { chatListsQuery, chatMessagesQuery } from './chatPage/chatQueries'
import { type HeldMessages, messagesOf } from './chatPage/heldMessages'
import { useChatFeed } from './chatPage/useChatFeed'
import { useReadMarks } from './chatPage/useReadMarks'
import { useSendMessages } from './chatPage/useSendMessages'

const NewChatDialog = lazyDialog(async () => (await import('./chatPage/NewChatDialog')).NewChatDialog)

/** Colleagues write to each other. A phone shows the chats or the open one, a wide screen both. */
export function ChatPage() {
  const userId = useAuth().user?.id ?? ''
  const { wantedId, openChat, closeChat } = useOpenChat()
  const [newId, setNewId] = useState<string>()
  const [search, setSearch] = useState('')
  const [isStarting, setIsStarting] = useState(false)
  const field = useRef<HTMLTextAreaElement>(null)

  const names = useStaffNames()
  const people = useQuery({ ...profilesLiteQuery, refetchOnMount: 'always' })
  const colleagues = useStaffChoices(people.data ?? [])
  const lists = useQuery({ ...chatListsQuery(userId), enabled: userId !== '' })
  const { chats, members } = lists.data ?? { chats: [], members: [] }
  // Who is no longer in a chat does not write there. A new one comes into the list a moment later.
  const isOpen = !lists.data || wantedId === newId || chats.some(({ id }) => id === wantedId)
  const openId = isOpen ? wantedId : undefined
  const held = useHeldMessages(userId, [...new Set([...chats.map(({ id }) => id), ...(openId ? [openId] : [])])])
  const heldOfOpen = held.get(openId ?? '')
  const openOne = chats.find(({ id }) => id === openId)
  const { shownUntil, markIfClosed } = useReadMarks(openId, heldOfOpen?.isCurrent ? latestMoment(openOne, heldOfOpen) : undefined)
  useChatFeed(userId)

  const isComplete = lists.data !== undefined && !people.isPending
  const entries = isComplete ? listChats({ userId, chats, members, people: colleagues, held, shownUntil }) : undefined
  const sending = useSendMessages({
    userId,
    chatId: openId,
    messages: messagesOf(heldOfOpen),
    onSent: (chatId) => {
      markIfClosed(chatId)
      field.current?.focus()
    },
  })

  useEffect(() => {
    if (openId) field.current?.focus()
  }, [openId])

  return (
    <div className="lg:grid lg:h-[calc(100dvh-var(--top-bar,0px)-3rem)] lg:grid-cols-[20rem_minmax(0,1fr)] lg:gap-4">
      <ChatList
        entries={{ ...lists, data: entries }}
        openId={openId}
        search={search}
        onSearch={setSearch}
        onOpen={openChat}
        onNew={() => setIsStarting(true)}
        // It keeps its place below the conversation.
        className={openId && 'invisible lg:visible'}
      />
      {openId ? (
        <Conversation
          key={openId}
          chatId={openId}
          userId={userId}
          entry={entries?.find(({ chat }) => chat.id === openId)}
          names={names}
          onBack={closeChat}
        >
          <Composer
            field={field}
            text={sending.text}
            onChange={sending.changeText}
            onSend={() => void sending.sendChatMessage()}
            onSticker={(sticker) => void sending.sendChatMessage({ text: null, image_url: null, sticker, message_type: 'sticker' })}
            onImage={(file) => void sending.sendImage(file)}
            isSending={sending.isSending}
            isUploading={sending.isUploading}
          />
        </Conversation>
      ) : (
        <div className="hidden place-items-center rounded-card border bg-surface lg:grid">
          <EmptyState icon={MessagesSquare} title="Suhbat tanlang yoki yangi boshlang" />
        </div>
      )}
      <Suspense>
        <NewChatDialog
          open={isStarting}
          onOpenChange={setIsStarting}
          userId={userId}
          onChatCreated={(chatId) => {
            setIsStarting(false)
            setNewId(chatId)
            openChat(chatId)
            void lists.refetch()
          }}
        />
      </Suspense>
    </div>
  )
}

/** The open chat is a step of its own in the history: the phone's back button leads to the list. */
function useOpenChat() {
  const navigate = useNavigate()
  const { pathname, state } = useLocation()
  const wantedId: string | undefined = state?.chat
  return {
    wantedId,
    openChat: (chat: string) => void navigate(pathname, { state: { chat }, replace: wantedId !== undefined }),
    closeChat: () => void (hasPageBehind() ? navigate(-1) : navigate(pathname, { replace: true })),
  }
}

function useHeldMessages(userId: string, chatIds: readonly string[]): ReadonlyMap<string, HeldMessages> {
  const queries = useQueries({ queries: chatIds.map((id) => ({ ...chatMessagesQuery(userId, id), enabled: false })) })
  return new Map(queries.flatMap(({ data }, place) => (data ? [[chatIds[place] ?? '', data] as const] : [])))
}
