import { formatUz } from '#/core/numberFormat'
import { classes } from '#/core/ui/classes'

type CycleFiguresProps = { figures: readonly { label: string; value: number; sign?: string; className?: string }[] }

/** A few amounts side by side. */
export function CycleFigures({ figures }: CycleFiguresProps) {
  return (
    <dl className="flex flex-wrap justify-between gap-x-4 gap-y-2">
      {figures.map(({ label, value, sign, className }) => (
        <div key={label}>
          <dt className="text-ink-3 text-xs">{label}</dt>
          <dd className={classes('amount font-bold', className)}>
            {sign}
            {formatUz(Math.round(value))}
          </dd>
        </div>
      ))}
    </dl>
  )
}
