import { Skeleton } from './Skeleton'
import { TileSkeletons } from './TileSkeletons'

/** Four key figures and a card below them, while they are read. */
export function FiguresSkeleton({ hasButtons = false }) {
  return (
    <div className="grid gap-3">
      {hasButtons && <Skeleton className="h-12 rounded-field" />}
      <TileSkeletons count={4} className="tiles md:tiles-4" />
      <div className="card">
        <Skeleton className="h-60" />
      </div>
    </div>
  )
}
