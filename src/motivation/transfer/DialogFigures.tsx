import { Figure } from '#/core/ui/Figure'

/** What a dialog starts from, side by side: what is left, say, and the bonus. */
export function DialogFigures({ figures }: { figures: readonly { label: string; value: string; className?: string }[] }) {
  return (
    <dl className="grid grid-cols-2 gap-2">
      {figures.map(({ label, value, className }) => (
        <div key={label} className="min-w-0 rounded-field bg-sunken px-3.5 py-2.5">
          <dt className="text-ink-3 text-sm">{label}</dt>
          <dd>
            <Figure value={value} size="row" className={className} />
          </dd>
        </div>
      ))}
    </dl>
  )
}
