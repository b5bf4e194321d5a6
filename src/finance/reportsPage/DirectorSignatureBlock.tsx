import { useId } from 'react'
import { getDirectorName, getPharmacyName, useTenantRecord } from '#/core/session/pharmacy'

/** Closes the report as a signed paper does. */
export function DirectorSignatureBlock() {
  // What the device remembers, until the record has been read.
  const record = useTenantRecord()?.pharmacy
  const director = record?.director_name?.trim() || getDirectorName()
  return (
    <section className="mt-2 flex flex-wrap items-center justify-end gap-5">
      <Seal pharmacy={record?.name.trim() || getPharmacyName()} director={director || 'Direktor'} />
      <div className="min-w-40">
        <p className="text-ink-3 text-sm">Direktor:</p>
        <p className="font-semibold wrap-anywhere">{director || '—'}</p>
        <p className="mt-8 border-ink-2 border-t pt-1 text-center text-ink-3 text-xs">(imzo)</p>
      </div>
    </section>
  )
}

/** Letters of a ring stand closer the more there are. */
const RING_LENGTH = 262

function Seal({ pharmacy, director }: { pharmacy: string; director: string }) {
  const ring = useId()
  const name = pharmacy.toUpperCase()
  const fontSize = Math.min(11, RING_LENGTH / (0.85 * name.length + 4))
  return (
    <svg role="img" aria-label={`${pharmacy}, ${director}`} viewBox="0 0 120 120" className="size-32 -rotate-6 text-gold" fill="none">
      <g stroke="currentColor">
        <circle cx="60" cy="60" r="57" strokeWidth="2.5" />
        <circle cx="60" cy="60" r="53" />
        <circle cx="60" cy="60" r="35" />
      </g>
      <path id={ring} d="M60 101 A41 41 0 1 1 60.1 101" />
      <g className="fill-gold-ink font-semibold" textAnchor="middle">
        <text fontSize={fontSize}>
          <textPath href={`#${ring}`} startOffset="50%">
            {name}
          </textPath>
        </text>
        {director.split(/\s+/).map((word, line, { length }) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a name may hold a word twice
          <text key={line} x="60" y={60 + 10 * (line - (length - 1) / 2)} fontSize={Math.min(9, 100 / word.length)}>
            {word}
          </text>
        ))}
        <text x="60" y="85" fontSize="7">
          DIREKTOR
        </text>
      </g>
    </svg>
  )
}
