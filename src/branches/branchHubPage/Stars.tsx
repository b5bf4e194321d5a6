import { Star } from 'lucide-react'
import { classes } from '#/core/ui/classes'

/** Five of them, the first ones filled. Their number stands beside them. */
export function Stars({ count }: { count: number }) {
  return (
    <span aria-hidden className="flex">
      {[1, 2, 3, 4, 5].map((star) => (
        <Star key={star} className={classes('size-4.5', star <= count ? 'fill-gold text-gold' : 'text-edge')} />
      ))}
    </span>
  )
}
