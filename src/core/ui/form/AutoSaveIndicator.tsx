/** When the form last saved its draft, as `useFormDraft` reports it. */
export function AutoSaveIndicator({ lastSaved }: { lastSaved: Date | null }) {
  if (!lastSaved) return null
  return (
    <span className="inline-flex items-center gap-2 text-ink-3 text-sm">
      <span aria-hidden className="size-2 animate-breathe rounded-full bg-success" />
      Avto-saqlandi {lastSaved.toTimeString().slice(0, 8)}
    </span>
  )
}
