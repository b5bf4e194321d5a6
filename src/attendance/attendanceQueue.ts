import { toFriendlyError } from '#/core/backend/errors'
import { messageOf } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { formatDateTime } from '#/core/days'
import { type AttendancePayload, keepRefused, type OutboxRecord } from '#/core/offline/outbox'
import type { RefusedWords } from '#/core/offline/refusedWords'
import { runAlone } from '#/core/offline/syncLock'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { uuid } from '#/core/uuid'
import {
  findOpenSession,
  findSessionOf,
  hasNoAnswer,
  isActiveSessionExistsError,
  sendCheckIn,
  sendCheckOut,
  sendLocationLog,
} from './capture/backendWrites'
import {
  type AttendanceEvent,
  type CheckInEvent,
  countPendingAttendanceEvents,
  deleteAttendanceEvent,
  FORGOTTEN_AFTER_MS,
  isLocalSession,
  listWaitingEvents,
  localSessionId,
  putAttendanceEvent,
} from './capture/queueStore'

export { countPendingAttendanceEvents }

export type DrainResult = { succeeded: number; failed: number; remaining: number }

const MOST_ATTEMPTS = 10
const LONGEST_ERROR = 500
const FOREVER = '9999'
const NO_SESSION = 'attendance_id pending'

let running: Promise<unknown> | undefined

/**
 * Sends what the signed-in person's phone has kept, in the order in which it happened. While a drain is under way it only counts.
 * `before`: only the other arrivals and departures, for the one with this id that goes out next.
 */
export async function drainAttendanceQueue({ before }: { before?: string } = {}): Promise<DrainResult> {
  const account = readStoredSessionUser()?.id
  let sent = { succeeded: 0, failed: 0 }
  if (account && !running && navigator.onLine) {
    const drain = runAlone(() => sendEvents(account, before), 'volmira-attendance-drain')
    running = drain
    try {
      sent = (await drain) ?? sent
    } finally {
      running = undefined
    }
  }
  return { ...sent, remaining: await countPendingAttendanceEvents() }
}

async function sendEvents(account: string, before?: string) {
  const count = { succeeded: 0, failed: 0 }
  const sessionIds = new Map<string, string>()
  let hasSessionChanged = false
  // A check-in that has not arrived keeps back what belongs to its session: it would end up in another one.
  let heldUntil = ''
  let isDepartureMissing = false
  // Nobody else is sending, so an event that is marked as being sent was left by an application that died.
  const events = await listWaitingEvents(account)
  for (const event of events) {
    const isSample = event.type === 'location_log'
    if (before && (isSample || event.client_event_id === before)) continue
    if (event.type !== 'check_in' && isLocalSession(event.attendance_id) && event.created_at <= heldUntil) continue
    const outcome = await sendEvent(event, sessionIds, isDepartureMissing)
    if (event.type === 'check_out') isDepartureMissing = outcome !== 'sent'
    if (event.type === 'check_in') {
      const next = outcome === 'waiting' && (await endAtNextArrival(event, events))
      heldUntil = outcome === 'sent' ? '' : next || FOREVER
    }
    if (outcome === 'sent') count.succeeded++
    else count.failed++
    if (outcome !== 'waiting' && !isSample) hasSessionChanged = true
    if (outcome === 'unanswered') break
  }
  if (hasSessionChanged) void refreshHeads(queryClient, 'attendance')
  return count
}

/**
 * Who has come to work with another phone since, and did not say here that he left, was there all the time: his session from this phone
 * ends where that one begins, or the hours would count twice. Answers when that was.
 */
async function endAtNextArrival(event: CheckInEvent, events: readonly AttendanceEvent[]): Promise<string | null> {
  const { user_id, branch_id, client_event_id, created_at: arrival } = event
  const open = await findOpenSession(user_id).catch(() => null)
  const later = open ? Date.parse(open.keldim_vaqt) - Date.parse(arrival) : 0
  // Beyond a day's work it is the arrival of another day, or the phone's clock was wrong.
  if (!open || later <= 0 || later > FORGOTTEN_AFTER_MS) return null
  const next = new Date(open.keldim_vaqt).toISOString()
  if (!events.some(({ type, created_at }) => type === 'check_out' && created_at >= arrival && created_at <= next)) {
    await putAttendanceEvent({
      ...{ type: 'check_out', client_event_id: uuid(), user_id, branch_id, attendance_id: localSessionId(client_event_id) },
      ...{ payload: { status: 'normal', auto: false }, created_at: next, attempts: 0, synced: 'pending' },
    })
  }
  return next
}

type Outcome = 'sent' | 'refused' | 'waiting' | 'unanswered'

async function sendEvent(event: AttendanceEvent, sessionIds: Map<string, string>, isDepartureMissing: boolean): Promise<Outcome> {
  try {
    await replayAttendanceEvent(event, sessionIds)
  } catch (error) {
    // It costs no attempt. The account may also have gone meanwhile, and without it the backend refuses whatever comes.
    if (hasNoAnswer(error) || readStoredSessionUser()?.id !== event.user_id) return 'unanswered'
    if (event.type === 'check_in' && isActiveSessionExistsError(error)) {
      const isThere = await isPartOfOpenSession(event).catch(() => undefined)
      if (isThere === undefined) return 'unanswered'
      // It has its place before the session that another phone has opened since, or after the one whose end still waits here.
      if (!isThere || isDepartureMissing) return 'waiting'
    } else if (!isAlreadyStored(error)) {
      await noteRefusal(event, messageOf(error))
      return 'refused'
    }
  }
  // In somebody else's name an update meets no row, and nobody hears of it. Sent twice it does no harm.
  if (readStoredSessionUser()?.id !== event.user_id) return 'unanswered'
  await deleteAttendanceEvent(event.client_event_id)
  return 'sent'
}

const isAlreadyStored = (error: unknown) => (error as { code?: string }).code === '23505' || /23505|duplicate key/.test(messageOf(error))

async function isPartOfOpenSession({ user_id, client_event_id, created_at }: CheckInEvent): Promise<boolean> {
  const open = await findOpenSession(user_id)
  return open !== null && (open.client_event_id === client_event_id || Date.parse(open.keldim_vaqt) <= Date.parse(created_at))
}

export async function replayAttendanceEvent(event: AttendanceEvent, sessionIds = new Map<string, string>()): Promise<void> {
  if (event.type === 'check_in') return void (await sendCheckIn(event, event.created_at))
  if (event.type === 'check_out') {
    const session = await findSessionOf(event)
    if (!session) throw new Error(NO_SESSION)
    return sendCheckOut(session, event)
  }
  if (event.type !== 'location_log') throw new Error(`Unknown action type: ${(event as { type: unknown }).type}`)
  const session = sessionIds.get(event.attendance_id) ?? (await findSessionOf(event))
  if (!session) throw new Error('attendance_id required for location_log')
  sessionIds.set(event.attendance_id, session)
  return sendLocationLog(session, event, event.created_at)
}

/** After ten refusals a sample is given up. Wages hang on the others: their author hears of it until he closes the notice. */
async function noteRefusal(event: AttendanceEvent, reason: string): Promise<void> {
  const attempts = event.attempts + 1
  if (attempts < MOST_ATTEMPTS) {
    return putAttendanceEvent({ ...event, synced: 'pending', attempts, last_error: reason.slice(0, LONGEST_ERROR) })
  }
  if (event.type !== 'location_log') {
    const payload: AttendancePayload = { mode: 'attendance', refused: { type: event.type, at: event.created_at } }
    const owner = { id: event.client_event_id, userId: event.user_id, branchId: event.branch_id }
    await keepRefused('CREATE_ATTENDANCE', payload, owner, reason)
  }
  await deleteAttendanceEvent(event.client_event_id)
}

export async function describeRefusedAttendance({ payload, last_error }: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const { refused } = payload as AttendancePayload
  const button = refused?.type === 'check_out' ? 'Ketdim' : 'Keldim'
  const advice = role === 'direktor' ? 'Davomatni tekshiring.' : 'Direktorga ayting.'
  return {
    title: last_error === NO_SESSION ? 'Bu vaqtda ochiq smena topilmadi' : toFriendlyError({ message: last_error }),
    text: `${formatDateTime(refused?.at)}: telefonda belgilangan «${button}» yozilmadi. ${advice}`,
  }
}
