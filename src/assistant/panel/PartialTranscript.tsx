import { useEffect, useRef } from 'react'
import { classes } from '#/core/ui/classes'

/** What has been understood so far; the cursor says that it goes on. No screen reader reads it aloud: the microphone would hear it. */
export function PartialTranscript({ text, className }: { text: string; className?: string }) {
  const words = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    if (text) words.current?.scrollIntoView({ block: 'nearest' }) // on a small phone the last words would stand below the edge
  }, [text])
  return (
    <p ref={words} className={classes('wrap-anywhere scroll-mb-2', className)}>
      {text}
      <span aria-hidden className="ml-0.5 inline-block h-[1em] w-0.5 animate-breathe bg-gold align-[-0.12em]" />
    </p>
  )
}
