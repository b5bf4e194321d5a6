import { readStoredSessionUser } from '#/core/backend/storedSession'
import { ATTENDANCE_QUEUE_STORE, runInStore } from '#/core/localDatabase'

type EventBase = {
  /** Goes to the backend, which keeps a second sending from making a second row. */
  client_event_id: string
  user_id: string
  branch_id: string
  /** The moment of the tap or of the sample, by the device's clock. */
  created_at: string
  /** Grows from event to event, also when somebody sets the clock back in between. */
  place?: number
  /** By how many milliseconds the device's clock was ahead then, as far as it was known. */
  clock_ahead?: number
  /** Whether that clock showed an earlier time than it had before. */
  is_clock_back?: boolean
  /** How often the backend has refused it. */
  attempts: number
  synced: 'pending' | 'syncing' | 'synced'
  last_error?: string | null
}

export type CheckInEvent = EventBase & {
  type: 'check_in'
  payload: { status: string; source?: 'app' | 'web'; readiness?: string | null }
}
/** When the session's own check-in had not been sent yet, `attendance_id` is null and `check_in` the id of that event. */
export type CheckOutEvent = EventBase & {
  type: 'check_out'
  attendance_id: string | null
  check_in?: string | null
  payload: { status: string; auto: boolean }
}
export type LocationLogEvent = EventBase & {
  type: 'location_log'
  attendance_id: string
  payload: {
    latitude: number
    longitude: number
    accuracy: number | null
    distance_from_branch: number | null
    is_inside_radius: boolean
    event_type: string
    battery_pct: number | null
    network_type: string | null
    gps_enabled: boolean | null
  }
}
export type AttendanceEvent = CheckInEvent | CheckOutEvent | LocationLogEvent
export type SessionEvent = CheckInEvent | CheckOutEvent

/** So long nobody works. */
export const FORGOTTEN_AFTER_MS = 16 * 3600_000

const LOCAL = 'local-'

/** How a session is called until the backend has given it an id. */
export const localSessionId = (checkIn: string): string => LOCAL + checkIn
export const isLocalSession = (id: string | null | undefined): boolean => !id || id.startsWith(LOCAL)
/** The check-in from which a local session's name was made. */
export const checkInOf = (id: string | null): string | null => (id?.startsWith(LOCAL) ? id.slice(LOCAL.length) : null)
/** The check-in that has to arrive before this event can; null when the backend knows the session, or the event does not tell. */
export const ownCheckIn = (event: CheckOutEvent | LocationLogEvent): string | null =>
  (event.type === 'check_out' && event.check_in) || checkInOf(event.attendance_id)

/** An arrival or a departure exists nowhere else, so it waits until the phone has really written it. */
export const putAttendanceEvent = (event: AttendanceEvent): Promise<void> =>
  runInStore(
    ATTENDANCE_QUEUE_STORE,
    'readwrite',
    async (store) => void (await store.put(event)),
    event.type === 'location_log' ? 'default' : 'strict',
  )

export const deleteAttendanceEvent = (id: string): Promise<void> =>
  runInStore(ATTENDANCE_QUEUE_STORE, 'readwrite', (store) => store.delete(id))

const placeOf = ({ place, created_at }: AttendanceEvent) => place ?? Date.parse(created_at)

/** In the order in which they happened. */
export async function listAttendanceEvents(): Promise<AttendanceEvent[]> {
  const events: AttendanceEvent[] = await runInStore(ATTENDANCE_QUEUE_STORE, 'readonly', (store) => store.getAll())
  return events.sort((a, b) => placeOf(a) - placeOf(b))
}

/** What one account still has to send. Events of others wait on the device for their owners. */
export const listWaitingEvents = async (userId: string): Promise<AttendanceEvent[]> =>
  (await listAttendanceEvents()).filter((event) => event.user_id === userId && event.synced !== 'synced')

export const listWaitingSessions = async (userId: string): Promise<SessionEvent[]> =>
  (await listWaitingEvents(userId)).filter((event) => event.type !== 'location_log')

/** 0 when the queue cannot be read. */
async function countOwn(list: (userId: string) => Promise<AttendanceEvent[]>): Promise<number> {
  const account = readStoredSessionUser()?.id
  return account ? (await list(account).catch(() => [])).length : 0
}
export const countPendingAttendanceEvents = (): Promise<number> => countOwn(listWaitingEvents)
export const countWaitingSessions = (): Promise<number> => countOwn(listWaitingSessions)
