/*
 * Types a text out by moving the border between a visible and a transparent part. Reduced motion
 * shows it whole at once.
 */
import { useEffect, useState } from 'react'

const STEP_MS = 16
const STEPS = 75

/** A text that is typed out; its room is there from the start, so that nothing below it moves. */
export function TypewriterText({ text, delay = 0 }: { text: string; delay?: number }) {
  // A new text or delay makes a new key, so typing restarts from nothing.
  return <Typing key={`${delay} ${text}`} text={text} delay={delay} />
}

function Typing({ text, delay }: { text: string; delay: number }) {
  const [length, setLength] = useState(() => (matchMedia('(prefers-reduced-motion: reduce)').matches ? text.length : 0))
  const isDone = length >= text.length
  const isBegun = length > 0

  useEffect(() => {
    if (isDone) return
    // Rounding up gives at least one letter a step: 150 letters go by twos, 10 by ones.
    const type = () => setLength((length) => length + Math.ceil(text.length / STEPS))
    if (isBegun) {
      const timer = setInterval(type, STEP_MS)
      return () => clearInterval(timer)
    }
    const timer = setTimeout(type, delay)
    return () => clearTimeout(timer)
  }, [isBegun, isDone, text, delay])

  return (
    <>
      {text.slice(0, length)}
      <span className="opacity-0">{text.slice(length)}</span>
    </>
  )
}
