import type { AnswerLine } from '../assistantAnswer'

/** Amounts and dates keep together at the end of a line. */
function keepTogether(text: string): string {
  return text.replace(/(\d) (?=\d{3}(?!\d))/g, '$1\u00a0').replace(/(\d)-(?=\S)/g, '$1\u2011')
}

export function AiDefinitionLines({ lines = [] }: { lines?: readonly AnswerLine[] }) {
  if (lines.length === 0) return null
  return (
    <dl className="divide-y">
      {lines.map(({ label, value }) => (
        <div key={label} className="flex flex-wrap items-baseline justify-between gap-x-4 py-2">
          <dt className="text-ink-3">{label}</dt>
          <dd className="wrap-anywhere ml-auto text-right font-semibold">{keepTogether(value)}</dd>
        </div>
      ))}
    </dl>
  )
}
