import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'
import { type DayKey, todayYmd } from '#/core/days'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys } from '#/core/query/queryKeys'
import { dayBounds, tashkentDate } from '#/core/tashkent'
import { isSupposedEnd } from './capture/backendWrites'
import { arrivalByPhone, backendNow, bySessionClock } from './capture/phoneClock'
import {
  type CheckOutEvent,
  FORGOTTEN_AFTER_MS,
  listWaitingSessions,
  localSessionId,
  ownCheckIn,
  type SessionEvent,
} from './capture/queueStore'

type Row = Database['public']['Tables']['attendance']['Row']

/** A session of the signed-in person. One that the backend does not know yet has a local id and lacks what only the backend notes. */
export type OwnSession = Pick<Row, 'id' | 'user_id' | 'branch_id' | 'keldim_vaqt' | 'ketdim_vaqt' | 'status'> & Partial<Row>

/** The open session, for a start without a network. */
const STORED_KEY = 'attendance_active_session'

/** What was last true, for the time in which the backend does not answer. */
let known: { userId: string; sessions: OwnSession[] } | undefined

/**
 * A person's sessions of a day, and the one that he can still end whatever its day, the oldest first: also what his device has not sent yet.
 * It is read anew after every check-in and check-out.
 */
export const ownSessionsQuery = (userId: string, day: DayKey) =>
  queryOptions({
    queryKey: ownSessionsKey(userId, day),
    queryFn: () => readOwnSessions(userId, day),
    enabled: userId !== '',
    staleTime: 0,
    retry: false, // "Keldim" must not wait for it
    meta: { isKept: true },
  })

const ownSessionsKey = (userId: string, day: DayKey) => queryKeys.attendance({ own: userId, day })

export const openSessionOf = (sessions: readonly OwnSession[] = []): OwnSession | undefined =>
  sessions.findLast((session) => !session.ketdim_vaqt)

/** The phone's time, by the clock that the open session goes by. */
export const nowAtWork = (open: OwnSession | undefined, now: number): number =>
  open ? now - arrivalByPhone(open) + Date.parse(open.keldim_vaqt) : now

/** Whether somebody has not said that he left. The backend ends such a session when its person comes again. */
export const isForgotten = (open: OwnSession | undefined, now: number): boolean =>
  open !== undefined && now - arrivalByPhone(open) > FORGOTTEN_AFTER_MS

/**
 * The session whose "Ketdim" is still his: the open one, or the newest, when the backend has only supposed its end. His phone may have been
 * silent all day, as a browser is behind a dark screen.
 */
export function endableSessionOf(sessions: readonly OwnSession[] | undefined, now: number): OwnSession | undefined {
  const newest = sessions?.at(-1)
  return openSessionOf(sessions) ?? (newest && isSupposedEnd(newest) && !isForgotten(newest, now) ? newest : undefined)
}

export async function readOwnSessions(userId: string, day: DayKey = todayYmd()): Promise<OwnSession[]> {
  // The queue first: what leaves it meanwhile stands among the rows.
  const waiting = await listWaitingSessions(userId).catch(() => [])
  let failure: unknown
  const rows = await readRows(userId, day).catch((error) => {
    failure = error
    return lastKnown(userId, day)
  })
  const sessions = withWaitingEvents(rows, waiting)
  const endable = endableSessionOf(sessions, Date.now())
  const shown = sessions.filter((session) => session === endable || !session.ketdim_vaqt || tashkentDate(session.keldim_vaqt) >= day)
  // Nobody has said yet that there are none.
  if (failure && shown.length === 0 && !queryClient.getQueryData(ownSessionsKey(userId, day))) throw failure
  return remember(userId, shown)
}

async function readRows(userId: string, day: DayKey): Promise<OwnSession[]> {
  if (!navigator.onLine) throw new Error('offline')
  const lastShift = new Date(backendNow() - FORGOTTEN_AFTER_MS).toISOString()
  const isShown = `keldim_vaqt.gte.${dayBounds(day, day).from},ketdim_vaqt.is.null,and(auto_closed_at.not.is.null,keldim_vaqt.gte.${lastShift})`
  const query = backendClient.from('attendance').select('*').eq('user_id', userId).or(isShown).order('keldim_vaqt')
  return (await withTimeout(query.throwOnError())).data ?? []
}

function lastKnown(userId: string, day: DayKey = todayYmd()): OwnSession[] {
  if (known?.userId === userId) return known.sessions
  // After a start without a network: the day's ended sessions among the kept answers, and the open one, which is stored at once.
  const ended = queryClient.getQueryData<OwnSession[]>(ownSessionsKey(userId, day))?.filter((session) => session.ketdim_vaqt) ?? []
  const stored = readDeviceJson<OwnSession>(STORED_KEY)
  return stored?.user_id === userId ? [...ended.filter(({ id }) => id !== stored.id), stored] : ended
}

function remember(userId: string, sessions: OwnSession[]): OwnSession[] {
  known = { userId, sessions }
  const open = openSessionOf(sessions)
  if (open) deviceStore.set(STORED_KEY, JSON.stringify(open))
  // Somebody else's stays for him: the phone may be shared.
  else if (readDeviceJson<OwnSession>(STORED_KEY)?.user_id === userId) deviceStore.remove(STORED_KEY)
  return sessions
}

/** Shows a session as it was just opened or ended, before anything is read. */
export function showOwnSession(session: OwnSession): void {
  const others = lastKnown(session.user_id).filter(({ id }) => id !== session.id)
  show(session.user_id, [...others, session].sort(byArrival))
}

/** The same for one that waits on the device: a backend that does not answer keeps the next read waiting, too. */
export const showWaitingEvent = (event: SessionEvent): void => show(event.user_id, withWaitingEvents(lastKnown(event.user_id), [event]))

const show = (userId: string, sessions: OwnSession[]) =>
  void queryClient.setQueryData(ownSessionsKey(userId, todayYmd()), remember(userId, sessions))

/** The backend has the end; should the next read fail, it must not look open again. */
export function showOwnSessionEnd(userId: string, id: string, ketdim_vaqt: string, status: string): void {
  const session = lastKnown(userId).find((one) => one.id === id)
  if (session) showOwnSession({ ...session, ketdim_vaqt, status })
}

const byArrival = (a: OwnSession, b: OwnSession) => Date.parse(a.keldim_vaqt) - Date.parse(b.keldim_vaqt)

/** What the waiting events will make of the backend's rows. They count from the moment of the tap, whatever the backend still says. */
export function withWaitingEvents(rows: readonly OwnSession[], events: readonly SessionEvent[]): OwnSession[] {
  let sessions = [...rows]
  for (const event of events) {
    const { client_event_id, user_id, branch_id, created_at, payload } = event
    if (event.type === 'check_out') {
      const ended = sessionEndedBy(event, sessions)
      const end = { status: payload.status, auto_checkout: event.payload.auto, auto_closed_at: null }
      sessions = sessions.map((session) =>
        session === ended ? { ...session, ...end, ketdim_vaqt: bySessionClock(created_at, session) } : session,
      )
    } else if (!sessions.some((session) => isFrom(client_event_id, session))) {
      const id = localSessionId(client_event_id)
      sessions.push({ id, client_event_id, user_id, branch_id, keldim_vaqt: created_at, ketdim_vaqt: null, status: payload.status })
    }
  }
  return sessions.sort(byArrival)
}

const isFrom = (checkIn: string | null, { id, client_event_id }: OwnSession) =>
  checkIn !== null && (client_event_id === checkIn || id === localSessionId(checkIn))

/** As the replay finds it. */
function sessionEndedBy(event: CheckOutEvent, sessions: readonly OwnSession[]): OwnSession | undefined {
  const { attendance_id, created_at, payload } = event
  const checkIn = ownCheckIn(event)
  const named = sessions.find((session) => session.id === attendance_id || isFrom(checkIn, session))
  if (named) return !named.ketdim_vaqt || (isSupposedEnd(named) && !payload.auto) ? named : undefined
  if (attendance_id && !checkIn) return undefined
  // What was last known holds this end already, and the event must not end another session.
  const tap = Date.parse(created_at)
  if (sessions.some(({ ketdim_vaqt }) => ketdim_vaqt && Date.parse(ketdim_vaqt) === tap)) return undefined
  return sessions
    .filter((session) => !session.ketdim_vaqt && arrivalByPhone(session) <= tap)
    .sort(byArrival)
    .at(-1)
}
