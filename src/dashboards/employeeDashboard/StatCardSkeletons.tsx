import { Skeleton } from '#/core/ui/Skeleton'

/** Two figures side by side, as high as the ones that come. */
export function StatCardSkeletons() {
  return (
    <div role="status" aria-label="Yuklanmoqda" className="grid grid-cols-2 gap-2">
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
    </div>
  )
}
