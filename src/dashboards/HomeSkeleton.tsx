import { Skeleton } from '#/core/ui/Skeleton'
import { TileSkeletons } from '#/core/ui/TileSkeletons'

export const HomeSkeleton = () => (
  <div className="grid gap-3">
    <Skeleton className="h-13 rounded-card" />
    <Skeleton className="h-40 rounded-card" />
    <TileSkeletons count={3} className="tiles tiles-3" />
    <Skeleton className="h-64 rounded-card" />
    <Skeleton className="h-64 rounded-card" />
  </div>
)
