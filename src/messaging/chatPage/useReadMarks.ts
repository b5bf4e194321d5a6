import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { markChatRead } from './chatQueries'

/**
 * Marks the open chat as read when its messages are there, and again when one comes into it, one's own too: unmarked, it would stand as
 * unread at the next visit. `latest` is the moment of its last message, and nothing while they could not be read. They are read again after
 * a lost connection, with which the last mark may have been lost, too.
 */
export function useReadMarks(openId: string | undefined, latest: number | undefined) {
  const [shownUntil, setShownUntil] = useState<ReadonlyMap<string, number>>(new Map())
  const marked = useRef<{ chatId: string; latest: number }>(undefined)
  const openNow = useRef(openId)

  // Before the screen is drawn: no count may flash beside the chat that one reads.
  useLayoutEffect(() => {
    if (!openId || latest === undefined) {
      marked.current = undefined
      return
    }
    if (marked.current?.chatId === openId && latest <= marked.current.latest) return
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
    /** For a message that was stored after its sender had left the chat. */
    markIfClosed: (chatId: string) => void (chatId !== openNow.current && markChatRead(chatId)),
  }
}
