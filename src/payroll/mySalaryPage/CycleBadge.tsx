import { Badge, type Tone } from '#/core/ui/Badge'
import { type CycleStatus, SALARY_STATUS_LABELS } from '../salaryBoard'

const TONES: Record<CycleStatus, Tone> = { full: 'primary', marked: 'primary', partial: 'warning', unpaid: 'neutral', nobase: 'neutral' }

export function CycleBadge({ status }: { status: CycleStatus }) {
  return <Badge tone={TONES[status]}>{SALARY_STATUS_LABELS[status]}</Badge>
}
