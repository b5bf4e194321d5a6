import { logFailure } from '#/core/backend/requests'
import { hasPassed } from '#/core/hasPassed'
import { getAttendanceMode } from '../attendanceMode'
import { classifyGeofence, haversineMeters } from '../branchArea'
import { type LocationSample, recordCheckOut, recordLocationLog } from '../capture/recordAttendance'

/** What its person hears of the way out. `distance` in metres. */
export type ExitHandlers = {
  onPendingExit: (distance: number) => void
  onExitCancelled: () => void
  onAutoCheckout: (distance: number) => void
}

type Track = {
  /** Since when he has been away; null while he is there. */
  outsideSince: number | null
  seenOutsideAt: number
  isCheckedOut: boolean
  lastLogged?: { latitude: number; longitude: number; at: number }
}

export const TIME_TO_RETURN_MS = 3 * 60_000
/** A phone that is awake tells every five minutes where it is, and may miss it once. */
const LONGEST_PAUSE_MS = 15 * 60_000
const SAME_PLACE_M = 5
const SAME_PLACE_MS = 4 * 60_000

const tracks = new Map<string, Track>()

type SessionKey = Pick<LocationSample, 'user_id' | 'attendance_id'>
const keyOf = ({ user_id, attendance_id }: SessionKey) => `${user_id}:${attendance_id}`

function trackOf(session: SessionKey): Track {
  const track = tracks.get(keyOf(session)) ?? { outsideSince: null, seenOutsideAt: 0, isCheckedOut: false }
  tracks.set(keyOf(session), track)
  return track
}

export const clearGeofenceState = (session: SessionKey): void => void tracks.delete(keyOf(session))

/** Keeps a sample of an open session. With `handlers` it also counts for leaving the branch's area. */
export async function processGeofenceSample(sample: LocationSample, handlers?: ExitHandlers): Promise<void> {
  const track = trackOf(sample)
  const takenAt = Date.now()
  await log(sample, track)
  if (handlers) await watchExit(sample, track, handlers, takenAt)
}

async function log(sample: LocationSample, track: Track): Promise<void> {
  const { latitude, longitude, event_type } = sample
  const hasPlace = latitude !== 0 && longitude !== 0
  const last = track.lastLogged
  const isRepeated =
    last && !hasPassed(SAME_PLACE_MS, last.at) && haversineMeters(last.latitude, last.longitude, latitude, longitude) < SAME_PLACE_M
  if (event_type === 'periodic' && hasPlace && isRepeated) return
  await recordLocationLog(sample)
  if (hasPlace) track.lastLogged = { latitude, longitude, at: Date.now() }
}

/** Whoever is away for three minutes is checked out, by the next sample that proves it. */
async function watchExit(sample: LocationSample, track: Track, handlers: ExitHandlers, takenAt: number): Promise<void> {
  if (sample.is_inside_radius) {
    const wasPending = track.outsideSince !== null && !track.isCheckedOut
    track.outsideSince = null
    track.isCheckedOut = false
    if (wasPending) handlers.onExitCancelled()
    return
  }
  if (getAttendanceMode() === 'simple') return
  const { user_id, branch_id, attendance_id, accuracy, distance_from_branch: distance } = sample
  if (track.isCheckedOut || distance === null || classifyGeofence(distance, accuracy) !== 'outside') return
  // A full device must not keep the exit from its person.
  const note = (event_type: string) => recordLocationLog({ ...sample, event_type }).catch((error) => logFailure(event_type, error))

  // Where he was while his phone slept nobody knows, and his shift must not last until it woke up: the three minutes begin anew.
  const hasSlept = hasPassed(LONGEST_PAUSE_MS, track.seenOutsideAt, takenAt)
  track.seenOutsideAt = takenAt
  if (track.outsideSince === null || hasSlept) {
    track.outsideSince = takenAt
    await note('exit_pending')
    handlers.onPendingExit(distance)
    return
  }
  if (takenAt - track.outsideSince < TIME_TO_RETURN_MS) return
  track.isCheckedOut = true
  try {
    await recordCheckOut({ user_id, branch_id, attendance_id, status: 'auto_checkout', auto: true, at: takenAt })
  } catch (error) {
    // The next sample tries again.
    track.isCheckedOut = false
    throw error
  }
  await note('auto_exit')
  handlers.onAutoCheckout(distance)
}
