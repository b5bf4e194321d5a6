import { type ReactNode, useEffect, useState } from 'react'
import { Skeleton } from '#/core/ui/Skeleton'

/** How long figures that are there wait for what may come to stand above them. */
const LIMIT_MS = 1000

type Answer = { isPending: boolean }

type FirstWaitProps = {
  /** What may stand above the figures, or not: nobody knows before it has answered. */
  above: Answer
  figures: Answer
  /** `place` is to be the key of what stands above: it then stands there from the start, instead of unfolding as news. */
  children: (place: string) => ReactNode
}

/** A home that was never open on this device shows its shape until it is known what stands on top, so that nothing is pushed down. */
export function FirstWait({ above, figures, children }: FirstWaitProps) {
  const [isOver, setIsOver] = useState(!above.isPending)
  if (!isOver && !above.isPending) setIsOver(true)
  useEffect(() => {
    if (isOver || figures.isPending) return
    const timer = setTimeout(() => setIsOver(true), LIMIT_MS)
    return () => clearTimeout(timer)
  }, [isOver, figures.isPending])

  return (
    <>
      {!isOver && <HomeSkeleton />}
      {/* Its reads are on their way already. */}
      <div hidden={!isOver} className="grid grid-cols-1 gap-3">
        {children(isOver ? 'shown' : 'waiting')}
      </div>
    </>
  )
}

const HomeSkeleton = () => (
  <div role="status" aria-label="Yuklanmoqda" className="grid gap-3">
    <Skeleton className="h-13 rounded-card" />
    <Skeleton className="h-40 rounded-card" />
    <div className="grid grid-cols-3 gap-2">
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
      <Skeleton className="h-16 rounded-card" />
    </div>
    <Skeleton className="h-64 rounded-card" />
    <Skeleton className="h-64 rounded-card" />
  </div>
)
