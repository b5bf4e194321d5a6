import { Skeleton } from './Skeleton'

type TileSkeletonsProps = {
  count: number
  /** That of the figures' own row, and their height where it is another one: `tiles *:h-24`. */
  className?: string
}

/** Hold the place of key figures. */
export function TileSkeletons({ count, className = 'tiles' }: TileSkeletonsProps) {
  return (
    <div role="status" aria-label="Yuklanmoqda" className={className}>
      {[...Array(count).keys()].map((place) => (
        <div key={place} className="card stat-card">
          <Skeleton className="my-0.75 h-3 w-3/5" />
          <Skeleton className="my-1 h-4.5 w-4/5" />
        </div>
      ))}
    </div>
  )
}
