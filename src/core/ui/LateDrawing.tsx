import { type ReactNode, useEffect, useState } from 'react'
import { joinWarmUp, loadInTime } from '#/core/lateCode'
import { Button } from './Button'
import { Skeleton } from './Skeleton'

type ChartCanvas = typeof import('./ChartCanvas')

let loaded: ChartCanvas | undefined
async function load(): Promise<ChartCanvas> {
  loaded = await import('./ChartCanvas')
  return loaded
}
joinWarmUp(load)

/** Draws when the library has come. Without a network it may not: then only the drawing is missing, never the page around it. */
export function LateDrawing({ children }: { children: (canvas: ChartCanvas) => ReactNode }) {
  const [canvas, setCanvas] = useState(loaded)
  const [hasFailed, setHasFailed] = useState(false)
  useEffect(() => {
    if (!canvas && !hasFailed) loadInTime(load).then(setCanvas, () => setHasFailed(true))
  }, [canvas, hasFailed])

  if (canvas) return children(canvas)
  if (!hasFailed) return <Skeleton className="h-full" />
  return (
    <div className="grid h-full place-content-center justify-items-center gap-2 text-ink-3 text-sm">
      Grafik yuklanmadi
      <Button variant="quiet" size="small" onClick={() => setHasFailed(false)}>
        Qayta urinish
      </Button>
    </div>
  )
}
