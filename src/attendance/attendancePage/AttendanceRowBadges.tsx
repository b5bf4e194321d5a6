import { Badge } from '#/core/ui/Badge'

type Marked = { source?: string | null; needs_review?: boolean | null; readiness?: string | null }

/** What somebody should know who pays by this session. */
export function AttendanceRowBadges({ row }: { row: Marked }) {
  return (
    <>
      {row.source === 'web' && <Badge tone="warning">Veb · kuzatuv yo‘q</Badge>}
      {row.needs_review && <Badge tone="warning">Ko‘rib chiqish kerak</Badge>}
      {row.readiness?.startsWith('incomplete') && <Badge>Tayyorlik: to‘liq emas</Badge>}
    </>
  )
}
