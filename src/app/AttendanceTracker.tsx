import { useAuth } from '#/core/session/useAuth'
import { useLateComponent } from './useLateComponent'

const load = async () => (await import('#/attendance/GlobalAttendanceTracker')).GlobalAttendanceTracker

/** Follows whoever is signed in while he is at work. */
export function AttendanceTracker() {
  const userId = useAuth().profile?.user_id
  const Tracker = useLateComponent(userId != null, load)
  return userId && Tracker ? <Tracker key={userId} userId={userId} /> : null
}
