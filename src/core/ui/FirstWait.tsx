import { type ReactNode, useDeferredValue, useEffect, useState } from 'react'

/** How long figures that are there wait for what may come to stand above them. */
const LIMIT_MS = 1000

type Answer = { isPending: boolean }

type FirstWaitProps = {
  /** What may stand above the figures, or not: nobody knows before it has answered. */
  above: Answer
  /** Where there are none, the wait is over after its limit. */
  figures?: Answer
  /** The shape of the page. */
  skeleton: ReactNode
  /** `place` is to be the key of what stands above: it then stands there from the start, instead of unfolding as news. */
  children: (place: string) => ReactNode
}

/** A page that was never open on this device shows its shape until it is known what stands on top, so that nothing is pushed down. */
export function FirstWait({ above, figures, skeleton, children }: FirstWaitProps) {
  const [isOver, setIsOver] = useState(!above.isPending)
  if (!isOver && !above.isPending) setIsOver(true)
  const isEarly = figures?.isPending ?? false
  // Drawn while the first reads are on their way, not before they have left.
  const isDrawn = useDeferredValue(true, isOver)
  useEffect(() => {
    if (isOver || isEarly) return
    const timer = setTimeout(() => setIsOver(true), LIMIT_MS)
    return () => clearTimeout(timer)
  }, [isOver, isEarly])

  return (
    <>
      {!isOver && skeleton}
      {(isOver || isDrawn) && (
        <div hidden={!isOver} className="grid grid-cols-1 gap-3">
          {children(isOver ? 'shown' : 'waiting')}
        </div>
      )}
    </>
  )
}
