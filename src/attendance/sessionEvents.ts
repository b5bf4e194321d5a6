/** A session was opened or ended on this device. Not for reading anew: `ownSessionsQuery` is refreshed by itself. */
export const ATTENDANCE_SESSION_EVENT = 'attendance-session-changed'
/** The tracker has ended the session, because its person stayed away from the branch. */
export const ATTENDANCE_AUTO_CHECKOUT_EVENT = 'attendance-auto-checkout'

export const notifyAttendanceSessionChanged = (): void => void window.dispatchEvent(new Event(ATTENDANCE_SESSION_EVENT))
