import type { ReactNode } from 'react'
import { Figure } from '#/core/ui/Figure'

type Fact = {
  label: ReactNode
  /** A number is money. */
  value: string | number
  detail?: string
  /** Class of the value's colour, for a state. */
  ink?: string
}

/** Small figures beside each other: four in two pairs, or in one row of a `@container` when they are short; others as many to a row as fit. */
export function Facts({ facts, areShort }: { facts: readonly Fact[]; areShort?: boolean }) {
  const pairs = areShort ? 'grid-cols-2 justify-between @min-[20rem]:grid-cols-[repeat(4,auto)]' : 'grid-cols-2 sm:grid-cols-4'
  return (
    <dl className={`grid gap-3 ${facts.length === 4 ? pairs : 'grid-cols-[repeat(auto-fit,minmax(5rem,1fr))]'}`}>
      {facts.map(({ label, value, detail, ink }, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the figures keep their places
        <div key={position} className="min-w-0">
          <dt className="text-ink-3 text-xs">{label}</dt>
          <dd>
            {typeof value === 'number' ? (
              <Figure value={value} size="row" className={value === 0 ? undefined : ink} />
            ) : (
              <span className={`block font-bold ${ink ?? ''}`}>{value}</span>
            )}
            {detail && <span className="block text-ink-3 text-xs">{detail}</span>}
          </dd>
        </div>
      ))}
    </dl>
  )
}
