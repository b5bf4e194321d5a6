import { isTaken } from '#/core/backend/errors'
import { logFailure, messageOf } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { formatDateTime } from '#/core/days'
import { showWaitingAttendance } from '#/core/offline/attendanceQueue'
import { type AttendancePayload, keepRefused, type OutboxRecord } from '#/core/offline/outbox'
import { type RefusedWords, reasonOf } from '#/core/offline/refusedWords'
import { isAuthorShutOut } from '#/core/offline/retryRules'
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
import { sendGpsConsent } from './capture/gpsConsent'
import { clockAheadMs } from './capture/phoneClock'
import {
  type AttendanceEvent,
  type CheckInEvent,
  type CheckOutEvent,
  countPendingAttendanceEvents,
  countWaitingSessions,
  deleteAttendanceEvent,
  FORGOTTEN_AFTER_MS,
  isLocalSession,
  type LocationLogEvent,
  listWaitingEvents,
  ownCheckIn,
  putAttendanceEvent,
} from './capture/queueStore'

export { countPendingAttendanceEvents, countWaitingSessions }

export type DrainResult = { succeeded: number; failed: number; remaining: number }

const MOST_ATTEMPTS = 10
const LONGEST_ERROR = 500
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
    if (sent.succeeded > 0) void showWaitingAttendance()
  }
  return { ...sent, remaining: await countPendingAttendanceEvents() }
}

/** Sends all that is there now, behind another caller's drain if one is under way. */
export async function drainToTheEnd(): Promise<DrainResult> {
  await running?.catch(() => {})
  return drainAttendanceQueue()
}

type Outcome = 'sent' | 'refused' | 'waiting' | 'unanswered'

/**
 * What goes out next, when the events stand in their order and `done` tells what became of those that this run has sent already. What
 * belongs to an arrival waits for it: it would end up in another session.
 */
export function nextStep(events: readonly AttendanceEvent[], done: ReadonlyMap<string, Outcome>): AttendanceEvent | undefined {
  if ([...done.values()].includes('unanswered')) return undefined
  return events.find((event) => {
    if (done.has(event.client_event_id)) return false
    const arrival = arrivalOf(event, events)
    return !arrival || done.get(arrival.client_event_id) === 'sent'
  })
}

/** The waiting check-in of the event's session. Older applications did not note it: then it is the one before. */
function arrivalOf(event: AttendanceEvent, events: readonly AttendanceEvent[]): AttendanceEvent | undefined {
  if (event.type === 'check_in' || !isLocalSession(event.attendance_id)) return undefined
  const id = ownCheckIn(event)
  if (id) return events.find((one) => one.client_event_id === id)
  return events.slice(0, events.indexOf(event)).findLast(({ type }) => type === 'check_in')
}

async function sendEvents(account: string, before?: string) {
  await sendGpsConsent(account).catch((error) => logFailure('gps consent', error))
  // Nobody else is sending, so an event that is marked as being sent was left by an application that died.
  const listed = (await listWaitingEvents(account)).filter(
    ({ type, client_event_id }) => !before || (type !== 'location_log' && client_event_id !== before),
  )
  const done = new Map<string, Outcome>()
  const sessionIds = new Map<string, string>()
  let events = listed
  let isDepartureMissing = false
  let hasSessionChanged = false
  for (let event = nextStep(events, done); event; event = nextStep(events, done)) {
    const outcome = await sendEvent(event, sessionIds, isDepartureMissing)
    done.set(event.client_event_id, outcome)
    if (event.type === 'check_out') isDepartureMissing = outcome !== 'sent'
    if (event.type !== 'location_log' && outcome !== 'waiting') hasSessionChanged = true
    // An arrival that met another session has changed what belongs to it. What was tapped meanwhile goes out by itself.
    if (event.type === 'check_in') {
      const ids = new Set(listed.map(({ client_event_id }) => client_event_id))
      events = (await listWaitingEvents(account)).filter(({ client_event_id }) => ids.has(client_event_id))
    }
  }
  if (hasSessionChanged) void refreshHeads(queryClient, 'attendance')
  const succeeded = [...done.values()].filter((outcome) => outcome === 'sent').length
  return { succeeded, failed: done.size - succeeded }
}

async function sendEvent(event: AttendanceEvent, sessionIds: Map<string, string>, isDepartureMissing: boolean): Promise<Outcome> {
  try {
    await replayAttendanceEvent(event, sessionIds)
  } catch (error) {
    const outcome =
      event.type === 'check_in' && isActiveSessionExistsError(error)
        ? await meetOpenSession(event, isDepartureMissing).catch((failure) => outcomeOf(failure, event))
        : await outcomeOf(error, event)
    if (outcome !== 'sent') return outcome
  }
  // In somebody else's name an update meets no row, and nobody hears of it. Sent twice it does no harm.
  if (readStoredSessionUser()?.id !== event.user_id) return 'unanswered'
  await deleteAttendanceEvent(event.client_event_id)
  return 'sent'
}

async function outcomeOf(failure: unknown, event: AttendanceEvent): Promise<Outcome> {
  // It costs no attempt.
  if (hasNoAnswer(failure) || (await isAuthorShutOut(event)) !== false) return 'unanswered'
  if (isAlreadyStored(failure)) return 'sent'
  await noteRefusal(event, failure)
  return 'refused'
}

const isAlreadyStored = (error: unknown) => isTaken(error) || /23505|duplicate key/.test(messageOf(error))

/**
 * The person is at work already, by another phone. Who had come there before this tap goes on with that session. Who came there later, and
 * did not say here that he left, was there all the time: his session from this phone ends where that one begins. Once its end is known it is
 * stored beside the open one.
 */
async function meetOpenSession(arrival: CheckInEvent, isDepartureMissing: boolean): Promise<Outcome> {
  const open = await findOpenSession(arrival.user_id)
  if (!open) return 'waiting'
  if (open.client_event_id === arrival.client_event_id) return 'sent'
  const events = await listWaitingEvents(arrival.user_id)
  const own = events.filter(
    (event): event is CheckOutEvent | LocationLogEvent => arrivalOf(event, events)?.client_event_id === arrival.client_event_id,
  )
  const later = Date.parse(open.keldim_vaqt) - (Date.parse(arrival.created_at) - clockAheadMs())
  if (later <= 0) {
    // Or it comes after the session whose end still waits here.
    if (isDepartureMissing) return 'waiting'
    await moveTo(open.id, own)
    return 'sent'
  }
  const next = new Date(Date.parse(arrival.created_at) + later).toISOString()
  let departure = own.find((event): event is CheckOutEvent => event.type === 'check_out' && event.created_at <= next)
  if (!departure) {
    // Beyond a day's work it is the arrival of another day, or the phone's clock was wrong.
    if (later > FORGOTTEN_AFTER_MS) return 'waiting'
    const { user_id, branch_id, client_event_id: check_in, clock_ahead, place = Date.parse(arrival.created_at) } = arrival
    departure = {
      ...{ type: 'check_out', client_event_id: uuid(), user_id, branch_id, attendance_id: null, check_in, clock_ahead },
      ...{ payload: { status: 'normal', auto: false }, created_at: next, place: place + 0.5, attempts: 0, synced: 'pending' },
    }
    await putAttendanceEvent(departure)
    await moveTo(
      open.id,
      own.filter(({ created_at }) => created_at > next),
    )
  }
  await sendCheckIn(arrival, true, departure)
  await deleteAttendanceEvent(departure.client_event_id)
  return 'sent'
}

async function moveTo(session: string, events: readonly (CheckOutEvent | LocationLogEvent)[]): Promise<void> {
  for (const event of events) await putAttendanceEvent({ ...event, attendance_id: session })
}

export async function replayAttendanceEvent(event: AttendanceEvent, sessionIds = new Map<string, string>()): Promise<void> {
  if (event.type === 'check_in') return void (await sendCheckIn(event, true))
  if (event.type === 'check_out') {
    const session = await findSessionOf(event)
    if (!session) throw new Error(NO_SESSION)
    return void (await sendCheckOut(session, event, true))
  }
  if (event.type !== 'location_log') throw new Error(`Unknown action type: ${(event as { type: unknown }).type}`)
  const session = sessionIds.get(event.attendance_id) ?? (await findSessionOf(event))
  if (!session) throw new Error('attendance_id required for location_log')
  sessionIds.set(event.attendance_id, session)
  const takenAt = Date.parse(event.created_at) - (event.clock_ahead ?? clockAheadMs())
  return sendLocationLog(session, event, new Date(takenAt).toISOString())
}

/** After ten refusals a sample is given up. Wages hang on the others: their author hears of it until he closes the notice. */
async function noteRefusal(event: AttendanceEvent, error: unknown): Promise<void> {
  const attempts = event.attempts + 1
  if (attempts < MOST_ATTEMPTS) {
    return putAttendanceEvent({ ...event, synced: 'pending', attempts, last_error: messageOf(error).slice(0, LONGEST_ERROR) })
  }
  if (event.type !== 'location_log') {
    const payload: AttendancePayload = { mode: 'attendance', refused: { type: event.type, at: event.created_at } }
    const owner = { id: event.client_event_id, userId: event.user_id, branchId: event.branch_id }
    await keepRefused('CREATE_ATTENDANCE', payload, owner, error)
  }
  await deleteAttendanceEvent(event.client_event_id)
}

export async function describeRefusedAttendance(record: OutboxRecord, role?: string | null): Promise<RefusedWords> {
  const { refused } = record.payload as AttendancePayload
  const button = refused?.type === 'check_out' ? 'Ketdim' : 'Keldim'
  const advice = role === 'direktor' ? 'Davomatni tekshiring.' : 'Direktorga ayting.'
  return {
    title: record.last_error === NO_SESSION ? 'Bu vaqtda ochiq smena topilmadi' : reasonOf(record),
    text: `${formatDateTime(refused?.at)}: telefonda belgilangan «${button}» yozilmadi. ${advice}`,
  }
}
