/** Whose position is followed, for which session, and around which place. */
export type WatchedSession = {
  userId: string
  sessionId: string
  branchId: string
  lat: number
  lng: number
}

/** What every sample of a session has. */
export const sampleBase = ({ userId, sessionId, branchId }: WatchedSession) => ({
  user_id: userId,
  attendance_id: sessionId,
  branch_id: branchId,
})

/** A sample that only says that no position could be had. */
export const withoutPosition = { latitude: 0, longitude: 0, accuracy: null, distance_from_branch: null, is_inside_radius: false }

export function readPosition(timeout: number): Promise<GeolocationCoordinates> {
  return new Promise((resolve, reject) => {
    if (!navigator.geolocation) return reject(new Error('geolocation unsupported'))
    navigator.geolocation.getCurrentPosition(({ coords }) => resolve(coords), reject, { enableHighAccuracy: true, timeout })
  })
}
