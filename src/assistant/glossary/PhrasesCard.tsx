import { useState } from 'react'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { type BoardResult, decidePhrase } from './boardBackend'
import { intentLabel, type Phrase } from './learningBoard'

const STATUSES: Record<Phrase['status'], { label: string; tone: Tone }> = {
  approved: { label: 'Faol', tone: 'success' },
  rejected: { label: 'Rad etilgan', tone: 'destructive' },
  pending: { label: 'Tasdiqlanmagan', tone: 'warning' },
}

type Save = (change: Promise<BoardResult>) => Promise<void>

export function PhrasesCard({ phrases, save }: { phrases: readonly Phrase[]; save: Save }) {
  return (
    <Card>
      <h2 className="text-lg">Lug'at yozuvlari</h2>
      {phrases.length === 0 && <EmptyState title="Hali o'rganilgan iboralar yo'q." />}
      <ul>
        {phrases.map((phrase) => (
          <PhraseEntry key={phrase.id} phrase={phrase} save={save} />
        ))}
      </ul>
    </Card>
  )
}

function PhraseEntry({ phrase, save }: { phrase: Phrase; save: Save }) {
  const [deciding, setDeciding] = useState<Phrase['status']>()
  const { id, intent, entity_name, occurrences, status } = phrase
  const { label, tone } = STATUSES[status] ?? STATUSES.pending

  async function decide(decision: Phrase['status']) {
    setDeciding(decision)
    await save(decidePhrase(id, decision))
    setDeciding(undefined)
  }
  const button = (decision: Phrase['status'], text: string) =>
    status !== decision && (
      <Button
        variant={decision === 'approved' ? 'quiet' : 'outline'}
        size="small"
        busy={deciding === decision}
        disabled={deciding !== undefined}
        onClick={() => decide(decision)}
      >
        {text}
      </Button>
    )

  return (
    <li className="grid gap-2 border-t py-3 first:border-t-0 last:pb-0">
      <div className="flex flex-wrap items-start justify-between gap-x-3 gap-y-1">
        <div className="min-w-0 flex-1 basis-40 wrap-anywhere">
          <p className="font-semibold">«{phrase.phrase}»</p>
          <p className="text-ink-3 text-sm">
            → {intent ? intentLabel(intent) : entity_name || '—'} · {occurrences}× takrorlangan
          </p>
        </div>
        <Badge tone={tone} className="shrink-0">
          {label}
        </Badge>
      </div>
      <div className="flex flex-wrap gap-2">
        {button('approved', 'Tasdiqlash')}
        {button('rejected', 'Rad etish')}
      </div>
    </li>
  )
}
