import { useEffect, useState } from 'react'
import type { GlobalAttendanceTracker as Tracker } from '#/attendance/GlobalAttendanceTracker'
import { scheduleIdle } from '#/core/idle'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { useAuth } from '#/core/session/useAuth'

/** Follows whoever is signed in while he is at work. Its code comes after the first screen, and again with the network if it could not load. */
export function AttendanceTracker() {
  const userId = useAuth().profile?.user_id
  const [Loaded, setLoaded] = useState<typeof Tracker>()
  const isNeeded = userId != null && !Loaded

  useEffect(() => {
    if (!isNeeded) return
    const load = () =>
      scheduleIdle(() => {
        import('#/attendance/GlobalAttendanceTracker').then(
          ({ GlobalAttendanceTracker }) => setLoaded(() => GlobalAttendanceTracker),
          () => {},
        )
      })
    load()
    return onLifecycle((event) => event === 'online' && load())
  }, [isNeeded])

  return userId && Loaded ? <Loaded key={userId} userId={userId} /> : null
}
