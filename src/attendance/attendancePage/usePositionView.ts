import { ATTENDANCE_RADIUS_M } from '../branchArea'
import type { OwnBranch } from './attendanceQueries'
import { useBranchGeofence } from './useBranchGeofence'

export type PositionView = {
  /** In whole metres. */
  distance: number | null
  gpsError: string | null
  isInside: boolean | null
  accuracy: number | null
  /** Even if the phone errs as far as it says. */
  isClearlyOutside: boolean
}

/** Where somebody at work is, while he looks at the page. */
export function usePositionView(branch: OwnBranch | undefined, isAtWork: boolean): PositionView {
  const watch = useBranchGeofence({ branchLat: branch?.lat, branchLng: branch?.lng, enabled: isAtWork })
  const accuracy = watch.position && Math.round(watch.position.accuracy)
  const isProven = watch.distance !== null && watch.distance - (accuracy ?? 0) > ATTENDANCE_RADIUS_M
  return {
    distance: watch.distance,
    gpsError: watch.gpsError,
    isInside: watch.isInsideRadius,
    accuracy,
    isClearlyOutside: watch.isInsideRadius === false && isProven,
  }
}
