import type { ReactNode } from 'react'
import { Figure } from '#/core/ui/Figure'

/** A part of the panel below a key figure. */
export function DetailSection({ title, children }: { title: string; children: ReactNode }) {
  return (
    <section className="grid gap-2">
      <h3 className="text-ink-2 text-sm">{title}</h3>
      {children}
    </section>
  )
}

type DetailTile = { label: string; value: number }

/** Figures side by side, in so'm unless they count something else. */
export function DetailTiles({ tiles, unit }: { tiles: DetailTile[]; unit?: string }) {
  return (
    <dl className="tiles sm:tiles-3">
      {tiles.map(({ label, value }) => (
        <div key={label} className="min-w-0 rounded-field bg-sunken px-3 py-2.5">
          <dt className="text-ink-3 text-xs">{label}</dt>
          <dd>
            <Figure value={value} unit={unit} />
          </dd>
        </div>
      ))}
    </dl>
  )
}
