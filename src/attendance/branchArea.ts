/** Around each branch; only who stands in it can come. */
export const ATTENDANCE_RADIUS_M = 100

export type Place = [latitude: number, longitude: number]
export type Located = { lat: number | null; lng: number | null }

/** Nothing for a branch that was entered by its name alone: its record says 0 and 0. */
export const placeOf = (branch: Located | null | undefined): Place | undefined =>
  branch?.lat && branch.lng ? [branch.lat, branch.lng] : undefined

const EARTH_RADIUS_M = 6_371_000
const toRadians = (degrees: number) => (degrees * Math.PI) / 180

/** The way between two places as the crow flies. */
export function haversineMeters(latA: number, lngA: number, latB: number, lngB: number): number {
  const across = Math.sin(toRadians(latB - latA) / 2) ** 2
  const along = Math.cos(toRadians(latA)) * Math.cos(toRadians(latB)) * Math.sin(toRadians(lngB - lngA) / 2) ** 2
  return 2 * EARTH_RADIUS_M * Math.asin(Math.min(1, Math.sqrt(across + along)))
}

/** A phone that is less sure of itself proves nothing. */
const LOOSEST_PROOF_M = 100

/** On which side of the border somebody is, as far as his phone's accuracy allows to say. */
export function classifyGeofence(distance: number, accuracy: number | null, radius = ATTENDANCE_RADIUS_M) {
  if (accuracy === null || !Number.isFinite(accuracy)) return 'unknown'
  if (distance - accuracy <= radius) return 'inside'
  return accuracy <= LOOSEST_PROOF_M ? 'outside' : 'unknown'
}
