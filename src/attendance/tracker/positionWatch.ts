import { hasPassed } from '#/core/hasPassed'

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

/** Fails also when the phone has slept meanwhile: by now he may be elsewhere. */
export function readPosition(timeout: number): Promise<GeolocationCoordinates> {
  const asked = Date.now()
  return new Promise((resolve, reject) => {
    if (!navigator.geolocation) return reject(new Error('geolocation unsupported'))
    const take = ({ coords }: GeolocationPosition) =>
      hasPassed(2 * timeout, asked) ? reject(new Error('the phone has slept')) : resolve(coords)
    navigator.geolocation.getCurrentPosition(take, reject, { enableHighAccuracy: true, timeout })
  })
}
