import { Card } from '#/core/ui/Card'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Skeleton } from '#/core/ui/Skeleton'

/** A card with rows that is still on its way. */
export function ListSkeleton({ rows = 6 }: { rows?: number }) {
  return (
    <Card className="py-1">
      <ListRowSkeletons count={rows} start={false} />
    </Card>
  )
}

/** As high as a card with one line above its chart. */
export function ChartSkeleton() {
  return (
    <Card className="grid grid-cols-1 gap-3">
      <Skeleton className="h-5.5 w-2/5" />
      <Skeleton className="h-[206px]" />
    </Card>
  )
}
