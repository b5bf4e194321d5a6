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
        <Skeleton key={place} className="h-18 rounded-card" />
      ))}
    </div>
  )
}
