import { Fragment, type ReactNode } from 'react'
import { classes } from './classes'

type RowFigure = { label: string; value: ReactNode; ink?: string }

/** In columns that `RowLabels` names once for the whole list; a screen reader hears the label in each row. */
export function RowFigures({ figures, columns }: { figures: readonly RowFigure[]; columns: string }) {
  return (
    <dl className={classes('row-figures mt-1.25 text-ink text-sm', columns)}>
      {figures.map(({ label, value, ink }) => (
        <Fragment key={label}>
          <dt className="sr-only">{label}</dt>
          <dd className={ink}>{value}</dd>
        </Fragment>
      ))}
    </dl>
  )
}

/** The `head` of a list whose cards hold `RowFigures`. */
export function RowLabels({ labels, columns }: { labels: readonly string[]; columns: string }) {
  return (
    <div aria-hidden className={classes('row-figures px-4 py-1 text-[11px]/4 text-ink-3', columns)}>
      {labels.map((label) => (
        <span key={label}>{label}</span>
      ))}
    </div>
  )
}
