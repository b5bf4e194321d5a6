import { CircleCheck, CircleHelp, CircleX, TriangleAlert } from 'lucide-react'

/** Whether something is in order on this phone; null when the phone does not tell. */
export function StateIcon({ ok }: { ok: boolean | null | 'warn' }) {
  const size = 'mt-0.5 size-5 shrink-0'
  if (ok === true) return <CircleCheck aria-label="Tayyor" className={`${size} text-success`} />
  if (ok === false) return <CircleX aria-label="Yo‘q" className={`${size} text-destructive`} />
  if (ok === 'warn') return <TriangleAlert aria-label="Diqqat" className={`${size} text-warning`} />
  return <CircleHelp aria-label="Noma’lum" className={`${size} text-warning`} />
}
