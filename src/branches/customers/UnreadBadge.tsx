/*
 * Draws the count as a pill, and leaves hiding zero and capping large counts to badgeCountText.
 */
import { badgeCountText } from './customerRelations'

/** How many messages nobody has opened. */
export function UnreadBadge({ count }: { count: number }) {
  const text = badgeCountText(count)
  if (!text) return null
  return (
    <span className="min-w-6 shrink-0 rounded-full bg-destructive px-1.5 text-center font-bold text-white text-xs/6">
      {text} <span className="sr-only">o‘qilmagan</span>
    </span>
  )
}
