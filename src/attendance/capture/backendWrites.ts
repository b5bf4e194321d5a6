import { backendClient } from '#/core/backend/client'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { arrivalTime, bySessionClock, clockAheadMs, compareClocks, isTapDoubtful, noteBackendTime } from './phoneClock'
import { type CheckInEvent, type CheckOutEvent, isLocalSession, type LocationLogEvent, ownCheckIn } from './queueStore'

/** A check-in or check-out has to end, or wait in the queue, before its user's patience does. */
const ANSWER_LIMIT_MS = 7000

type Answer<T> = { data: T; error: object | null; status: number }

/** Throws the backend's error together with the HTTP status, 0 when nobody has answered. */
async function answerOf<T>(request: PromiseLike<Answer<T>>): Promise<T> {
  const { data, error, status } = await withTimeout(request, ANSWER_LIMIT_MS, 'attendance')
  if (error) throw Object.assign(error, { status })
  return data
}

/** Such a failure says nothing about the write: it may even have arrived. */
export const hasNoAnswer = (error: unknown): boolean =>
  error instanceof TimeoutError || (error as { status?: number } | null)?.status === 0 || isPassingFault(error)

export const isActiveSessionExistsError = (error: unknown): boolean =>
  String((error as { message?: unknown } | null)?.message).includes('ACTIVE_SESSION_EXISTS')

/** Whoever comes through a browser is not followed on his way, so somebody looks at his sessions. */
export function attendanceSourceFields({ source = 'app', readiness = null }: CheckInEvent['payload']) {
  return { source, readiness, needs_review: source === 'web' }
}

/** Ends what its person has forgotten, at the end of that day's work. */
export const closeExpiredSessions = async (): Promise<void> => void (await answerOf(backendClient.rpc('close_my_expired_sessions')))

/**
 * Opens a session, and answers it. It began when its button was pressed: a phone that is put away at that moment may send it when it wakes up.
 * With its departure it is stored as a whole, also while its person is at work by another phone.
 */
export async function sendCheckIn(event: CheckInEvent, hasWaited = false, departure?: CheckOutEvent) {
  const { user_id, branch_id, client_event_id, payload } = event
  // Or the session that somebody forgot to end yesterday would swallow this one. Should it get lost, the backend does so with the arrival.
  await Promise.all([closeExpiredSessions().catch(() => {}), compareClocks()])
  const isLate = hasWaited || Date.now() - Date.parse(event.created_at) >= ANSWER_LIMIT_MS
  const row = { user_id, branch_id, status: payload.status || 'normal', client_event_id, ...attendanceSourceFields(payload) }
  if (isLate && isTapDoubtful(event)) row.needs_review = true
  const keldim_vaqt = arrivalTime(event, isLate)
  const end = departure &&
    keldim_vaqt && {
      ketdim_vaqt: bySessionClock(departure.created_at, { keldim_vaqt, created_at: '' }),
      status: departure.payload.status,
      auto_checkout: departure.payload.auto,
    }
  const asked = Date.now()
  const session = await answerOf(
    backendClient
      .from('attendance')
      .insert({ ...row, keldim_vaqt, ...end })
      .select('id, keldim_vaqt, created_at')
      .single(),
  )
  if (!session) throw new Error('The backend has not answered the new session')
  noteBackendTime(session.created_at, asked)
  return session
}

/** An end that the backend has only supposed. The person's own "Ketdim" takes its place. */
export const isSupposedEnd = ({ auto_closed_at }: { auto_closed_at?: string | null }): boolean => Boolean(auto_closed_at)

/** Ends a session, and answers when that was: any other end that it has already stays. `hasWaited`: the tap was not just now. */
export const sendCheckOut = (session: string, event: CheckOutEvent, hasWaited = false): Promise<string> =>
  withTimeout(endSession(session, event, hasWaited), ANSWER_LIMIT_MS, 'attendance')

async function endSession(id: string, event: CheckOutEvent, hasWaited: boolean): Promise<string> {
  const { created_at, payload } = event
  const columns = 'keldim_vaqt, ketdim_vaqt, status, auto_closed_at, created_at, client_event_id'
  await compareClocks()
  // Another phone, or the backend, may end it in the very moment between: then it is looked at again.
  for (let attempt = 0; attempt < 2; attempt++) {
    const session = await answerOf(backendClient.from('attendance').select(columns).eq('id', id).maybeSingle())
    if (!session) break
    if (session.ketdim_vaqt && (payload.auto || !isSupposedEnd(session))) return session.ketdim_vaqt
    const end = {
      ketdim_vaqt: bySessionClock(created_at, session),
      status: payload.status || 'normal',
      auto_checkout: payload.auto === true,
    }
    const update = backendClient
      .from('attendance')
      .update(hasWaited && isTapDoubtful(event) ? { ...end, needs_review: true } : end)
      .eq('id', id)
    const unchanged = session.ketdim_vaqt ? update.eq('status', session.status) : update.is('ketdim_vaqt', null)
    const ended = await answerOf(unchanged.select('ketdim_vaqt'))
    if (ended?.[0]?.ketdim_vaqt) return ended[0].ketdim_vaqt
  }
  // The backend passes silently over a row that its sender may not change.
  throw new Error('not authorized')
}

/** A replayed sample keeps the time at which it was taken. */
export async function sendLocationLog(session: string, { user_id, client_event_id, payload }: LocationLogEvent, created_at?: string) {
  const row = { user_id, attendance_id: session, ...payload, client_event_id }
  const asked = Date.now()
  const log = await answerOf(
    backendClient
      .from('attendance_location_logs')
      .insert({ ...row, created_at })
      .select('created_at')
      .maybeSingle(),
  )
  if (log && !created_at) noteBackendTime(log.created_at, asked)
}

/** The open session of a person: the one with this id, or the newest that began no later than a moment. */
export async function findOpenSession(userId: string, { id, before }: { id?: string; before?: string } = {}) {
  let query = backendClient.from('attendance').select('id, keldim_vaqt, client_event_id').eq('user_id', userId).is('ketdim_vaqt', null)
  if (id) query = query.eq('id', id)
  if (before) query = query.lte('keldim_vaqt', before)
  return answerOf(query.order('keldim_vaqt', { ascending: false }).limit(1).maybeSingle())
}

/**
 * The backend's row for an event of a session that began without a network: made by its check-in, or the session into which that
 * check-in went.
 */
export async function findSessionOf(event: CheckOutEvent | LocationLogEvent): Promise<string | null> {
  if (event.attendance_id && !isLocalSession(event.attendance_id)) return event.attendance_id
  const checkIn = ownCheckIn(event)
  const own = checkIn && (await answerOf(backendClient.from('attendance').select('id').eq('client_event_id', checkIn).maybeSingle()))
  if (own) return own.id
  // By the clock that is further: the session may have the time of either.
  const before = new Date(Date.parse(event.created_at) + Math.max(0, -clockAheadMs())).toISOString()
  return (await findOpenSession(event.user_id, { before }))?.id ?? null
}
