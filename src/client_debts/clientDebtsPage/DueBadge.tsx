import type { DayKey } from '#/core/days'
import { Badge, type Tone } from '#/core/ui/Badge'
import { type ClientGroup, type DueLabel, describeDue } from '../clientDebts'

const TONES: Record<DueLabel['tone'], Tone> = { bad: 'destructive', warn: 'warning', ok: 'primary', done: 'success' }

/** How long a client still has, or how late he is. */
export function DueBadge({ client, today }: { client: Pick<ClientGroup, 'nearestDue' | 'remaining'>; today: DayKey }) {
  const label = describeDue(client.nearestDue, client.remaining, today)
  return label && <Badge tone={TONES[label.tone]}>{label.text}</Badge>
}
