import { type RefObject, useEffect } from 'react'

/** Brings what has come last into view, and keeps it there when the keyboard takes a part of the room. */
export function useScrollToEnd(scroller: RefObject<HTMLElement | null>, messageCount: number): void {
  useEffect(() => {
    const box = scroller.current
    if (!box || messageCount === 0) return
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
    const toEnd = () => box.scrollTo({ top: box.scrollHeight, behavior: isCalm ? 'auto' : 'smooth' })
    // A frame for the new message, and one for what it measures of itself.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(toEnd)
    })
    return () => cancelAnimationFrame(frame)
  }, [scroller, messageCount])

  useEffect(() => {
    const box = scroller.current
    if (!box) return
    let height = box.clientHeight
    const observer = new ResizeObserver(() => {
      box.scrollTop += Math.max(0, height - box.clientHeight)
      height = box.clientHeight
    })
    observer.observe(box)
    return () => observer.disconnect()
  }, [scroller])
}
