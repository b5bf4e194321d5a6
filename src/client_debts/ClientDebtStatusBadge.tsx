import { Badge } from '#/core/ui/Badge'
import { CLIENT_DEBT_STATUS_LABELS, type ClientDebtStatus } from './clientDebts'

/** The status of a debt, or the worst one of a client. */
export function ClientDebtStatusBadge({ status }: { status: ClientDebtStatus }) {
  const { label, tone } = CLIENT_DEBT_STATUS_LABELS[status] ?? CLIENT_DEBT_STATUS_LABELS.active
  return <Badge tone={tone}>{label}</Badge>
}
