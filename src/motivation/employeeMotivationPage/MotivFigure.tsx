import { Figure } from '#/core/ui/Figure'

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
      <dd>
        <Figure value={value} size="row" className={ink} />
      </dd>
    </div>
  )
}
