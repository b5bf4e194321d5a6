import { useEffect, useRef } from 'react'
import { classes } from '#/core/ui/classes'

/**
 * What has been understood so far; the cursor says that it goes on. Of a long speech the last words are in sight, and the microphone that
 * ends it. No screen reader reads it aloud: the microphone would hear it.
 */
export function PartialTranscript({ text, className }: { text: string; className?: string }) {
  const end = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    if (text) end.current?.scrollIntoView({ block: 'nearest' })
  }, [text])
  return (
    <p className={classes('wrap-anywhere max-h-[4lh] overflow-y-auto', className)}>
      {text}
      <span ref={end} aria-hidden className="ml-0.5 scroll-mb-2 inline-block h-[1em] w-0.5 animate-breathe bg-gold align-[-0.12em]" />
    </p>
  )
}
