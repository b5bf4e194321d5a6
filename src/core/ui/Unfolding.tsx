import { type ReactNode, useState } from 'react'
import { classes } from './classes'
import { useLastShown } from './useLastShown'

/**
 * News in the middle of a page pushes the rest down slowly enough to be followed, and folds away again. What is there from the start simply
 * stands there.
 */
export function Unfolding({ isShown, children }: { isShown: boolean; children: ReactNode }) {
  const [isPresent, setIsPresent] = useState(isShown)
  const [isNews, setIsNews] = useState(!isShown)
  const last = useLastShown(isShown ? children : undefined)
  if (isShown && !isPresent) setIsPresent(true)
  if (!isShown && !isNews) setIsNews(true)
  if (!isPresent) return null
  return (
    <div
      inert={!isShown}
      onAnimationEnd={({ target, currentTarget }) => target === currentTarget && setIsPresent(isShown)}
      className={classes('grid min-w-0 grid-cols-1', isNews && (isShown ? 'animate-unfold' : 'animate-fold-away'))}
    >
      <div className={classes('min-h-0 min-w-0', isNews && 'overflow-clip')}>{last}</div>
    </div>
  )
}
