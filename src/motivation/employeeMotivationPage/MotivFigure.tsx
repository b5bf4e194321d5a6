import { classes } from '#/core/ui/classes'

type MotivFigureProps = {
  label: string
  value: string
  /** The tone; of several the first one counts. */
  accent?: boolean
  ok?: boolean
  warn?: boolean
}

export function MotivFigure({ label, value, accent, ok, warn }: MotivFigureProps) {
  const ink = accent ? 'text-gold-ink' : ok ? 'text-success' : warn ? 'text-destructive' : undefined
  return (
    <div className="min-w-0">
      <dt className="text-ink-3 text-xs">{label}</dt>
      <dd className={classes('amount font-bold', ink)}>{value}</dd>
    </div>
  )
}
