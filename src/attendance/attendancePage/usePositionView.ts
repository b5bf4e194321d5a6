import { ATTENDANCE_RADIUS_M, placeOf } from '../branchArea'
import type { OwnBranch } from '../ownBranch'
import { hasFreshFix, useNativeShiftStatus } from '../tracker/useNativeShiftStatus'
import { useBranchGeofence } from './useBranchGeofence'

export type PositionView = {
  /** In whole metres. */
  distance: number | null
  gpsError: string | null
  isInside: boolean | null
  accuracy: number | null
  /** Even if the phone errs as far as it says. */
  isClearlyOutside: boolean
  /** When the phone's service saw him leave, until the backend has ended his session. */
  exitDoneAt: number | null
}

/** Where somebody at work is, while he looks at the page: by the phone's own service, or where that does not know by the page's watch. */
export function usePositionView(branch: OwnBranch | undefined, isAtWork: boolean): PositionView {
  const native = useNativeShiftStatus(isAtWork)
  const known = typeof native?.distance === 'number' && hasFreshFix(native) ? native : null
  const [branchLat, branchLng] = placeOf(branch) ?? []
  const watch = useBranchGeofence({ branchLat, branchLng, enabled: isAtWork && !known })
  const distance = known?.distance === undefined ? watch.distance : Math.round(known.distance)
  const isInside = known ? (SIDES[known.trackerState ?? ''] ?? null) : watch.isInsideRadius
  const metres = known ? known.accuracy : watch.position?.accuracy
  const accuracy = metres === undefined ? null : Math.round(metres)
  return {
    distance,
    gpsError: known ? null : watch.gpsError,
    isInside,
    accuracy,
    isClearlyOutside: isInside === false && distance !== null && distance - (accuracy ?? 0) > ATTENDANCE_RADIUS_M,
    exitDoneAt: native?.exitDoneAt || null,
  }
}

const SIDES: Record<string, boolean> = { inside: true, outside: false }
