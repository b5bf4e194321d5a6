import { classes } from './classes'
import { Skeleton } from './Skeleton'

/** Hold the places of cards below each other, each as high as the one that comes: `h-40`. */
export function CardSkeletons({ heights, className }: { heights: readonly string[]; className?: string }) {
  return (
    <div role="status" aria-label="Yuklanmoqda" className={classes('grid gap-3', className)}>
      {Object.entries(heights).map(([place, height]) => (
        <Skeleton key={place} className={classes('rounded-card', height)} />
      ))}
    </div>
  )
}
