import { Skeleton } from '#/core/ui/Skeleton'

/** Two figures side by side, as high as the ones that come. */
export function StatCardSkeletons() {
  return (
    <div role="status" aria-label="Yuklanmoqda" className="tiles">
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
    </div>
  )
}
