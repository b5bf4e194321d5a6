import { useEffect, useState } from 'react'

const FIRST_MS = 100
const NEXT_MS = 90
const LARGEST_EXTRA_MS = 20
const PAUSE_MS = 300

/** The greeting, which the assistant types. Its room is there from the start. */
export function AiGreetingText({ text, open }: { text: string; open: boolean }) {
  const shown = useTypedLength(text, open)
  const before = Math.max(0, shown - 1) // the cursor hangs on the last letter, or it could fall into the next line
  return (
    <p className="text-balance font-bold text-xl">
      {text.slice(0, before)}
      <span className="relative">
        {text.slice(before, shown)}
        <span aria-hidden className="absolute top-[0.15em] left-full ml-px h-[1em] w-0.5 animate-breathe bg-gold" />
      </span>
      <span className="opacity-0">{text.slice(shown)}</span>
    </p>
  )
}

function useTypedLength(text: string, active: boolean): number {
  const [length, setLength] = useState(0)
  useEffect(() => {
    if (!active) return
    if (matchMedia('(prefers-reduced-motion: reduce)').matches) return setLength(text.length)
    let timer: ReturnType<typeof setTimeout>
    const type = (next: number) => {
      setLength(next)
      if (next === text.length) return
      const pause = /[,.?!]/.test(text.charAt(next - 1)) ? PAUSE_MS : 0
      timer = setTimeout(type, NEXT_MS + Math.random() * LARGEST_EXTRA_MS + pause, next + 1)
    }
    timer = setTimeout(type, FIRST_MS, 1)
    return () => {
      clearTimeout(timer)
      setLength(0)
    }
  }, [text, active])
  return length
}
