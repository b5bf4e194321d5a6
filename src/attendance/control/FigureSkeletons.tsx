import { Skeleton } from '#/core/ui/Skeleton'

/** Hold the place of key figures, in the same grid. */
export function FigureSkeletons({ count, className }: { count: number; className: string }) {
  return (
    <div role="status" aria-label="Yuklanmoqda" className={className}>
      {[...Array(count).keys()].map((place) => (
        <Skeleton key={place} className="h-18 rounded-card" />
      ))}
    </div>
  )
}
