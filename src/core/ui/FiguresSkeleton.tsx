import { Skeleton } from './Skeleton'
import { TileSkeletons } from './TileSkeletons'

/** Four key figures and a card below them, while they are read. */
export function FiguresSkeleton() {
  return (
    <div className="grid gap-3">
      <TileSkeletons count={4} className="tiles *:h-16" />
      <Skeleton className="h-70 rounded-card" />
    </div>
  )
}
