import { type RefObject, useEffect } from 'react'

/**
 * Brings what has come last into view, and keeps it there when the keyboard takes a part of the room. Of an answer that is higher than the
 * window the beginning is in view, with the question: there stands the figure that was asked for.
 */
export function useScrollToEnd(scroller: RefObject<HTMLElement | null>, messageCount: number): void {
  useEffect(() => {
    const box = scroller.current
    if (!box || messageCount === 0) return
    const isCalm = matchMedia('(prefers-reduced-motion: reduce)').matches
    const toPlace = () => box.scrollTo({ top: Math.min(box.scrollHeight, topOfQuestion(box)), behavior: isCalm ? 'auto' : 'smooth' })
    // A frame for the new message, and one for what it measures of itself.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(toPlace)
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

/** Room above the question. */
const MARGIN_PX = 8

/** Where the last question stands at the upper edge. */
function topOfQuestion(box: HTMLElement): number {
  const question = [...box.querySelectorAll('[data-question]')].at(-1)
  if (!question) return Number.POSITIVE_INFINITY
  return box.scrollTop + question.getBoundingClientRect().top - box.getBoundingClientRect().top - MARGIN_PX
}
