import { Skeleton } from '#/core/ui/Skeleton'

export const HomeSkeleton = () => (
  <div role="status" aria-label="Yuklanmoqda" className="grid gap-3">
    <Skeleton className="h-13 rounded-card" />
    <Skeleton className="h-40 rounded-card" />
    <div className="grid grid-cols-3 gap-2">
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
    </div>
    <Skeleton className="h-64 rounded-card" />
    <Skeleton className="h-64 rounded-card" />
  </div>
)
