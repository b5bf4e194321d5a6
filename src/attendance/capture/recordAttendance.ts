import { Device } from '@capacitor/device'
import { Network } from '@capacitor/network'
import { refusal } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { showWaitingAttendance } from '#/core/offline/attendanceQueue'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { uuid } from '#/core/uuid'
import { getAttendanceMode } from '../attendanceMode'
import { drainAttendanceQueue } from '../attendanceQueue'
import { withNativeTimeout } from '../nativeTimeout'
import { showOwnSession, showOwnSessionEnd, showWaitingEvent } from '../ownSessions'
import { findOpenSession, hasNoAnswer, isActiveSessionExistsError, sendCheckIn, sendCheckOut, sendLocationLog } from './backendWrites'
import { noteClock } from './phoneClock'
import {
  type CheckInEvent,
  type CheckOutEvent,
  checkInOf,
  deleteAttendanceEvent,
  isLocalSession,
  type LocationLogEvent,
  listWaitingSessions,
  localSessionId,
  putAttendanceEvent,
  type SessionEvent,
} from './queueStore'

export type CheckInResult = {
  /** The backend's id, or a local one while the check-in waits on the device. */
  attendance_id: string
  client_event_id: string
  created_at: string
  was_online: boolean
  /** The person was at work already, and this is that session. */
  already_open?: boolean
}

const LAST_PLACE_KEY = 'attendance_last_place'

function newEvent(user_id: string, branch_id: string, at = Date.now()) {
  const place = Math.max(Date.now(), Number(deviceStore.get(LAST_PLACE_KEY) ?? 0) + 1)
  deviceStore.set(LAST_PLACE_KEY, String(place))
  return {
    client_event_id: uuid(),
    user_id,
    branch_id,
    created_at: new Date(at).toISOString(),
    place,
    ...noteClock(),
    attempts: 0,
    synced: 'pending' as const,
  }
}

/**
 * Whether this write may go out now. The backend refuses an older session once a newer one is open, so what waits on the device goes
 * first, and as long as any of that is left the new write waits behind it.
 */
async function isNext({ user_id, client_event_id }: SessionEvent): Promise<boolean> {
  if (!navigator.onLine) return false
  const isFirst = async () =>
    (await listWaitingSessions(user_id).catch(() => [])).every((event) => event.client_event_id === client_event_id)
  if (await isFirst()) return true
  await drainAttendanceQueue({ before: client_event_id })
  return isFirst()
}

/** Whatever words the device has for it: nobody may take them for those of a lost network, after which the event would be kept. */
async function keep(event: SessionEvent): Promise<void> {
  try {
    await putAttendanceEvent(event)
  } catch (error) {
    logFailure('attendance', error)
    throw refusal("Belgilanmadi: internet yo'q, qurilmaga ham yozib bo'lmadi. Qayta urinib ko'ring")
  }
}

/** For all requests of one tap together. What takes longer waits in the queue. */
const TAP_LIMIT_MS = 8000

/**
 * The device has every arrival and departure before the backend is asked: a phone may end the application at any moment. What the
 * backend has taken leaves the device again. Answers null for a write that waits, also for an answer that did not come in time.
 */
async function keepAndSend<T>(event: SessionEvent, send?: () => Promise<T>): Promise<T | null> {
  const kept = keep(event)
  const sendInTurn = async () => (send && (await isNext(event)) ? send() : null)
  // A full device must not keep anybody from work who has a network.
  await kept.catch(() => {})
  try {
    const answer = await withTimeout(sendInTurn(), TAP_LIMIT_MS)
    if (answer) {
      await deleteAttendanceEvent(event.client_event_id).catch(() => {})
      return answer
    }
  } catch (error) {
    // Once his session has ended the backend refuses whatever comes. Of any other refusal he reads, and it must not be sent all the same.
    if (!hasNoAnswer(error) && readStoredSessionUser()?.id === event.user_id) {
      await deleteAttendanceEvent(event.client_event_id).catch(() => {})
      void refreshHeads(queryClient, 'attendance')
      throw error
    }
  } finally {
    void showWaitingAttendance()
  }
  await kept
  // A phone short of space clears the data of pages that have not asked for theirs to be kept.
  navigator.storage?.persist?.().catch(() => false)
  showWaitingEvent(event)
  return null
}

type CheckIn = { user_id: string; branch_id: string; status?: string; source?: 'app' | 'web'; readiness?: string | null }

const SAID_AGAIN_MS = 5 * 60_000

/** Opens a session, or keeps the arrival on the device. Throws what the backend refuses, and then nothing is sent later. */
export async function recordCheckIn(request: CheckIn): Promise<CheckInResult> {
  const { user_id, branch_id, status = 'normal', source = 'app', readiness = null } = request
  const tap: CheckInEvent = { ...newEvent(user_id, branch_id), type: 'check_in', payload: { status, source, readiness } }
  // A phone that has ended the application at the tap may show him as free at first, and he says again that he comes.
  const newest = (await listWaitingSessions(user_id).catch(() => [])).at(-1)
  const event = newest?.type === 'check_in' && !hasPassed(SAID_AGAIN_MS, Date.parse(newest.created_at)) ? newest : tap
  const { client_event_id, created_at } = event
  const opened = await keepAndSend(event, () => openSession(event))
  if (opened) {
    const { attendance_id: id, created_at: keldim_vaqt } = opened
    showOwnSession({ id, client_event_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt: null, status, created_at: keldim_vaqt })
  }
  void refreshHeads(queryClient, 'attendance')
  const waiting = { attendance_id: localSessionId(client_event_id), created_at }
  return { ...(opened ?? waiting), client_event_id, was_online: opened !== null }
}

async function openSession(event: CheckInEvent) {
  try {
    const { id, keldim_vaqt } = await sendCheckIn(event)
    return { attendance_id: id, created_at: keldim_vaqt }
  } catch (error) {
    if (!isActiveSessionExistsError(error)) throw error
    const id = (error as { details?: string }).details || undefined
    const open = await findOpenSession(event.user_id, { id }).catch(() => null)
    if (!open) throw new Error('Sizda bugun ochiq smena bor. Sahifani yangilang.')
    const session = { attendance_id: open.id, created_at: open.keldim_vaqt }
    // Another page may have sent this very arrival from the queue.
    return open.client_event_id === event.client_event_id ? session : { ...session, already_open: true }
  }
}

type CheckOut = { user_id: string; branch_id: string; attendance_id?: string | null; status?: string; auto?: boolean; at?: number }

export type CheckOutResult = { was_online: boolean; client_event_id: string }

/** Ends a session, or keeps the departure on the device. It counts from now, or from `at`, whenever it is sent. */
export async function recordCheckOut(request: CheckOut): Promise<CheckOutResult> {
  const { user_id, branch_id, status = 'normal', auto = false, at } = request
  const tap = newEvent(user_id, branch_id, at)
  // Shortly after a start the page may still show the session before the one that began here without a network.
  const newest = (await listWaitingSessions(user_id).catch(() => [])).at(-1)
  const attendance_id = newest?.type === 'check_in' ? localSessionId(newest.client_event_id) : (request.attendance_id ?? null)
  const session = isLocalSession(attendance_id) ? null : attendance_id
  const event: CheckOutEvent = {
    ...tap,
    type: 'check_out',
    attendance_id: session,
    check_in: checkInOf(attendance_id),
    payload: { status, auto },
  }
  const { client_event_id } = event
  if (auto && getAttendanceMode() === 'simple') return { was_online: navigator.onLine, client_event_id }

  const send = async (id: string) => {
    showOwnSessionEnd(user_id, id, await sendCheckOut(id, event), status)
    return true
  }
  const was_online = (await keepAndSend(event, session ? () => send(session) : undefined)) === true
  void refreshHeads(queryClient, 'attendance')
  return { was_online, client_event_id }
}

export type LocationSample = Omit<LocationLogEvent['payload'], 'battery_pct' | 'network_type' | 'gps_enabled'> & {
  user_id: string
  branch_id: string
  attendance_id: string
}

/** When the phone last knew where it is, in milliseconds. */
export const LAST_FIX_KEY = 'signal_last_fix_at'

const WITHOUT_FIX = ['gps_failed', 'tracking_stopped', 'low_accuracy', 'suspicious_accuracy', 'mock_location', 'gps_jump']
const LOOSEST_FIX_M = 300

/** Fails only when the sample can be neither sent nor kept. */
export async function recordLocationLog({ user_id, branch_id, attendance_id, ...sample }: LocationSample): Promise<void> {
  const base = newEvent(user_id, branch_id)
  const { latitude, accuracy, event_type } = sample
  const hasFix = latitude !== 0 && !WITHOUT_FIX.includes(event_type)
  const isLooseFix = event_type === 'low_accuracy' && latitude !== 0 && accuracy !== null && accuracy <= LOOSEST_FIX_M
  if (hasFix || isLooseFix) deviceStore.set(LAST_FIX_KEY, String(Date.now()))

  const gps_enabled = event_type === 'gps_failed' ? false : hasFix || null
  const payload = { ...sample, ...(await readBatteryAndNetwork()), gps_enabled }
  const event: LocationLogEvent = { ...base, type: 'location_log', attendance_id, payload }
  try {
    if (navigator.onLine && !isLocalSession(attendance_id)) return await sendLocationLog(attendance_id, event)
  } catch {
    // It goes out with the queue.
  }
  await putAttendanceEvent(event)
}

export type DeviceLinkState = { battery_pct: number | null; network_type: 'wifi' | 'mobile' | 'none' | null }

/** What the phone does not tell is null. */
export async function readBatteryAndNetwork(): Promise<DeviceLinkState> {
  const [battery_pct, network_type] = await Promise.all([readBattery().catch(() => null), readNetwork()])
  return { battery_pct, network_type }
}

async function readBattery(): Promise<number | null> {
  const { batteryLevel } = await withNativeTimeout(Device.getBatteryInfo())
  return typeof batteryLevel === 'number' && batteryLevel >= 0 ? Math.round(batteryLevel * 100) : null
}

async function readNetwork(): Promise<DeviceLinkState['network_type']> {
  try {
    const { connected, connectionType } = await withNativeTimeout(Network.getStatus())
    if (!connected) return 'none'
    return connectionType === 'wifi' ? 'wifi' : 'mobile'
  } catch {
    return navigator.onLine ? null : 'none'
  }
}
