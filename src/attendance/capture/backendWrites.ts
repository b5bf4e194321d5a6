import { backendClient } from '#/core/backend/client'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { deviceStore } from '../deviceStore'
import { type CheckInEvent, type CheckOutEvent, checkInOf, isLocalSession, type LocationLogEvent } from './queueStore'

/** A check-in or check-out has to end, or wait in the queue, before its user's patience does. */
const ANSWER_LIMIT_MS = 7000

/** By how many milliseconds the phone's clock was before the backend's at the last check-in. */
export const CLOCK_AHEAD_KEY = 'clock_ahead_ms'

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

/** Opens a session, and answers it. A replayed one began when its button was pressed, any other at the backend's time. */
export async function sendCheckIn({ user_id, branch_id, client_event_id, payload }: CheckInEvent, keldim_vaqt?: string) {
  // Or the session that somebody forgot to end yesterday would swallow this one.
  await answerOf(backendClient.rpc('close_my_expired_sessions')).catch(() => {})
  const row = { user_id, branch_id, status: payload.status || 'normal', client_event_id, ...attendanceSourceFields(payload) }
  const session = await answerOf(
    backendClient
      .from('attendance')
      .insert({ ...row, keldim_vaqt })
      .select('id, keldim_vaqt, created_at')
      .single(),
  )
  if (!session) throw new Error('The backend has not answered the new session')
  deviceStore.set(CLOCK_AHEAD_KEY, String(Date.now() - Date.parse(session.created_at)))
  return session
}

/** One that is closed already stays as it is. */
export async function sendCheckOut(session: string, { created_at, payload }: CheckOutEvent): Promise<void> {
  const ended = await answerOf(
    backendClient
      .from('attendance')
      .update({ ketdim_vaqt: created_at, status: payload.status || 'normal', auto_checkout: payload.auto === true })
      .eq('id', session)
      .is('ketdim_vaqt', null)
      .select('id'),
  )
  if (ended?.length) return
  // The backend passes silently over a row that its sender may not change, too.
  const closed = backendClient.from('attendance').select('id').eq('id', session).not('ketdim_vaqt', 'is', null)
  if (!(await answerOf(closed.maybeSingle()))) throw new Error('not authorized')
}

/** A replayed sample keeps the time at which it was taken. */
export async function sendLocationLog(session: string, { user_id, client_event_id, payload }: LocationLogEvent, created_at?: string) {
  const row = { user_id, attendance_id: session, ...payload, client_event_id }
  await answerOf(backendClient.from('attendance_location_logs').insert({ ...row, created_at }))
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
  const checkIn = checkInOf(event.attendance_id)
  const own = checkIn && (await answerOf(backendClient.from('attendance').select('id').eq('client_event_id', checkIn).maybeSingle()))
  if (own) return own.id
  return (await findOpenSession(event.user_id, { before: event.created_at }))?.id ?? null
}
