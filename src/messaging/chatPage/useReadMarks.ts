import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { markChatRead } from './chatQueries'

/**
 * Marks the open chat as read when it is opened, and again when a message comes into it, one's own too: unmarked, it would stand as
 * unread at the next visit. `latest` is the moment of its last message, 0 while its messages could not be read: nobody has seen them yet.
 */
export function useReadMarks(openId: string | undefined, latest: number) {
  const [shownUntil, setShownUntil] = useState<ReadonlyMap<string, number>>(new Map())
  const marked = useRef<{ chatId: string; latest: number }>(undefined)
  const openNow = useRef(openId)

  // Before the screen is drawn: no count may flash beside the chat that one reads.
  useLayoutEffect(() => {
    const isMarked = marked.current?.chatId === openId && latest <= (marked.current?.latest ?? 0)
    if (!openId) marked.current = undefined
    if (!openId || latest === 0 || isMarked) return
    marked.current = { chatId: openId, latest }
    setShownUntil((current) => new Map(current).set(openId, latest))
    void markChatRead(openId)
  }, [openId, latest])

  useEffect(() => {
    openNow.current = openId
    return () => {
      openNow.current = undefined
    }
  }, [openId])

  return {
    shownUntil,
    /** After a lost connection: the last mark may not have arrived. */
    markAgain: () => void (openId && markChatRead(openId)),
    /** For a message that was stored after its sender had left the chat. */
    markIfClosed: (chatId: string) => void (chatId !== openNow.current && markChatRead(chatId)),
  }
}
