import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react'
import type { ChatMessage } from './heldMessages'

/** Who is nearer to the end than this reads along. */
const NEAR_END_PX = 200
const AT_END_PX = 24

/**
 * Keeps the newest messages in view for those who read at the end, also when the keyboard opens. Who has scrolled up stays where he is,
 * and older messages come in above what he sees. Returns the refs of the scrolling box and of the list in it.
 */
export function useStayAtEnd(messages: readonly ChatMessage[]): [RefObject<HTMLDivElement | null>, RefObject<HTMLUListElement | null>] {
  const box = useRef<HTMLDivElement>(null)
  const list = useRef<HTMLUListElement>(null)
  const isAtEnd = useRef(true)
  const first = useRef<{ id: string; row: HTMLElement; top: number }>(undefined)

  useEffect(() => {
    const scroller = box.current
    if (!scroller || !list.current) return
    const toEnd = () => scroller.scrollTo(0, scroller.scrollHeight)
    const noteEnd = () => {
      isAtEnd.current = distanceFromEnd(scroller) < AT_END_PX
    }
    const observer = new ResizeObserver(() => isAtEnd.current && toEnd())
    observer.observe(scroller)
    observer.observe(list.current)
    scroller.addEventListener('scroll', noteEnd)
    return () => {
      observer.disconnect()
      scroller.removeEventListener('scroll', noteEnd)
    }
  }, [])

  useLayoutEffect(() => {
    const scroller = box.current
    if (!scroller) return
    const before = first.current
    const isReplaced = before && !before.row.isConnected
    if (before && !isReplaced && before.id !== messages[0]?.id) scroller.scrollTop += before.row.offsetTop - before.top
    else if (!before || isReplaced || distanceFromEnd(scroller) < NEAR_END_PX) isAtEnd.current = true // the observer goes there

    const row = list.current?.querySelector<HTMLElement>('[data-message]')
    first.current = row && messages[0] ? { id: messages[0].id, row, top: row.offsetTop } : undefined
    if (!isAtEnd.current) return
    const frame = requestAnimationFrame(() => scroller.scrollTo(0, scroller.scrollHeight))
    return () => cancelAnimationFrame(frame)
  }, [messages])

  return [box, list]
}

const distanceFromEnd = ({ scrollHeight, scrollTop, clientHeight }: HTMLElement) => scrollHeight - scrollTop - clientHeight
