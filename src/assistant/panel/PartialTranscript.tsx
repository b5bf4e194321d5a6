import { classes } from '#/core/ui/classes'

/** What has been understood so far; the cursor says that it goes on. */
export function PartialTranscript({ text, className }: { text: string; className?: string }) {
  return (
    <p aria-live="polite" className={classes('wrap-anywhere', className)}>
      {text}
      <span aria-hidden className="ml-0.5 inline-block h-[1em] w-0.5 animate-breathe bg-gold align-[-0.12em]" />
    </p>
  )
}
