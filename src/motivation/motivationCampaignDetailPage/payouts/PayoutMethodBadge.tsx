import { Badge } from '#/core/ui/Badge'
import type { PayoutMethod } from './payBonus'

export function PayoutMethodBadge({ method }: { method: PayoutMethod }) {
  return method === 'debt' ? <Badge tone="success">Qarzga</Badge> : <Badge tone="gold">Naqd</Badge>
}
