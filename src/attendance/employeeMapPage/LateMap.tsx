import { type ReactNode, useEffect, useState } from 'react'
import { loadInTime } from '#/core/lateCode'
import { Skeleton } from '#/core/ui/Skeleton'
import { MapErrorBoundary } from './MapErrorBoundary'

type Maps = typeof import('./maps')

let loaded: Maps | undefined

/** Draws when the map library has come. It is heavy, so it comes with the first map only, not in an idle moment like other late code. */
export function LateMap({ children }: { children: (maps: Maps) => ReactNode }) {
  return (
    <MapErrorBoundary>
      <Drawing>{children}</Drawing>
    </MapErrorBoundary>
  )
}

function Drawing({ children }: { children: (maps: Maps) => ReactNode }) {
  const [maps, setMaps] = useState(loaded)
  const [failure, setFailure] = useState<{ error: unknown }>()
  useEffect(() => {
    if (maps) return
    loadInTime(() => import('./maps')).then(
      (module) => {
        loaded = module
        setMaps(module)
      },
      (error) => setFailure({ error }),
    )
  }, [maps])
  if (failure) throw failure.error
  return maps ? children(maps) : <MapSkeleton />
}

export const MapSkeleton = () => <Skeleton className="h-[min(500px,70dvh)] rounded-card" />
