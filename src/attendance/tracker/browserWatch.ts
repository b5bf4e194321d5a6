import { logFailure } from '#/core/backend/requests'
import { ATTENDANCE_RADIUS_M, haversineMeters } from '../branchArea'
import { clearGeofenceState, type ExitHandlers, processGeofenceSample } from './exitMachine'
import { clearFixHistory, findFaultOfFix } from './gpsFix'
import { readPosition, sampleBase, type WatchedSession, withoutPosition } from './positionWatch'

const SAMPLE_EVERY_MS = 5 * 60_000
const POSITION_LIMIT_MS = 15_000

/** Takes a sample every five minutes, and when the page or the network comes back. Returns the way to end it. */
export function watchInBrowser(session: WatchedSession, handlers: ExitHandlers): () => void {
  let isOver = false
  // One after the other: two at a time could both take the exit for a new one.
  let samples = Promise.resolve()
  const beat = (kind: 'session_start' | 'periodic' | 'resume') => {
    samples = samples.then(() => takeSample(session, handlers, kind, () => isOver)).catch((error) => logFailure('position log', error))
  }

  const resume = () => beat('resume')
  const look = () => document.hidden || resume()
  document.addEventListener('visibilitychange', look)
  window.addEventListener('online', resume)
  const timer = setInterval(() => beat('periodic'), SAMPLE_EVERY_MS)
  beat('session_start')
  return () => {
    isOver = true
    clearInterval(timer)
    document.removeEventListener('visibilitychange', look)
    window.removeEventListener('online', resume)
    const ids = sampleBase(session)
    clearGeofenceState(ids)
    clearFixHistory(ids.user_id)
  }
}

async function takeSample(session: WatchedSession, handlers: ExitHandlers, kind: string, isOver: () => boolean): Promise<void> {
  const base = sampleBase(session)
  const coords = isOver() ? null : await readPosition(POSITION_LIMIT_MS).catch(() => null)
  if (isOver()) return
  if (!coords) return processGeofenceSample({ ...base, ...withoutPosition, event_type: 'gps_failed' })
  const { latitude, longitude, accuracy } = coords
  const place = { ...base, latitude, longitude, accuracy }
  const fault = findFaultOfFix({ userId: session.userId, latitude, longitude, accuracy })
  if (fault) return processGeofenceSample({ ...place, distance_from_branch: null, is_inside_radius: false, event_type: fault })
  const distance = haversineMeters(latitude, longitude, session.lat, session.lng)
  const where = { distance_from_branch: Math.round(distance), is_inside_radius: distance <= ATTENDANCE_RADIUS_M }
  await processGeofenceSample({ ...place, ...where, event_type: kind }, handlers)
}
