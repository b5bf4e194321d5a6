import { Badge } from '#/core/ui/Badge'
import { leaveStatus } from './leaveRequests'

export function LeaveStatusBadge({ status }: { status: string }) {
  const { label, tone } = leaveStatus(status)
  return <Badge tone={tone}>{label}</Badge>
}
