import { Capacitor } from '@capacitor/core'
import { backendClient } from '#/core/backend/client'
import { functionsUrl, getAnonKey } from '#/core/backend/remoteConfig'
import { readSetting } from '#/core/backend/settings'
import { queryClient } from '#/core/query/queryClient'
import { refreshHeads } from '#/core/query/queryKeys'
import { getInstalledVersion } from '#/device/installedVersion'
import { isAndroidApp } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import { isLocalSession } from '../capture/queueStore'
import { orNoAnswer } from '../nativeTimeout'
import { type BufferedEvent, VolmiraGeofence } from '../phonePlugins'
import { clearShiftHeartbeat, setShiftHeartbeat, shiftHeartbeatStatus } from '../workShift'

/** The open session as the phone's services need it. */
export type NativeTrackingSession = { sessionId: string; branchId: string; lat: number; lng: number; radiusM: number }

const isAvailable = () => isAndroidApp() && Capacitor.isPluginAvailable('VolmiraGeofence')
const eventEndpoint = () => functionsUrl('attendance-native-event')

async function readGeofenceSettings() {
  const stored = await orNoAnswer(readSetting<{ enabled?: boolean; grace_seconds?: number }>('native_geofence'))
  return { enabled: true, grace_seconds: 180, ...stored }
}

// With the token the phone reports for a session without its user being signed in. -------------------------------------------

const REPEATED_MS = 5000
const tokens = new Map<string, { request: Promise<string | null>; askedAt: number }>()

export function getAttendanceDeviceToken(session: string, device: string, force: boolean): Promise<string | null> {
  const key = [eventEndpoint(), session, device].join('|')
  const known = tokens.get(key)
  if (known && (!force || Date.now() - known.askedAt < REPEATED_MS)) return known.request
  const entry = { request: askForToken(session, device), askedAt: Date.now() }
  tokens.set(key, entry)
  void entry.request.then((token) => {
    if (token === null && tokens.get(key) === entry) tokens.delete(key)
  })
  return entry.request
}

async function askForToken(session: string, device: string): Promise<string | null> {
  const answer = await orNoAnswer(backendClient.rpc('issue_attendance_device_token', { _attendance_id: session, _device_id: device }))
  return !answer?.error && typeof answer?.data === 'string' ? answer.data : null
}

// Start and stop --------------------------------------------------------------------------------------------------------------

const starting = new Map<string, Promise<string>>()

/** Has the phone watch the branch's area for this session. Answers "ok", or a word for what was missing. */
export function startNativeGeofence(session: NativeTrackingSession, force = false): Promise<string> {
  const { sessionId } = session
  const start =
    starting.get(sessionId) ??
    startSession(session, force)
      .catch(() => 'error')
      .finally(() => starting.delete(sessionId))
  starting.set(sessionId, start)
  return start
}

async function startSession({ sessionId, branchId, lat, lng, radiusM }: NativeTrackingSession, force: boolean): Promise<string> {
  if (!isAvailable() || isLocalSession(sessionId)) return 'skipped'
  const [settings, status] = await Promise.all([readGeofenceSettings(), orNoAnswer(VolmiraGeofence.status())])
  const deviceId = status?.deviceId
  if (!deviceId) return 'no_device'
  const deviceToken = await getAttendanceDeviceToken(sessionId, deviceId, force)
  if (!deviceToken) return 'token_failed'

  const version = (await orNoAnswer(getInstalledVersion()))?.version_name
  const appVersion = version && version !== 'web' ? version : ''
  const session = { sessionId, deviceToken, endpointUrl: eventEndpoint(), anonKey: getAnonKey(), deviceId, appVersion, lat, lng, radiusM }
  await setShiftHeartbeat(session)
  if (!settings.enabled) {
    await orNoAnswer(VolmiraGeofence.stopSession())
    return 'disabled'
  }
  const graceSeconds = settings.grace_seconds
  const answer = await orNoAnswer(
    VolmiraGeofence.startSession({ ...session, branchId, graceSeconds, attendanceMode: getAttendanceMode(), wifiBssids: [] }),
  )
  return answer?.ok === true ? 'ok' : (answer?.reason ?? 'timeout')
}

export async function stopNativeGeofence(session?: string): Promise<void> {
  tokens.clear()
  if (!isAvailable()) return
  await orNoAnswer(VolmiraGeofence.stopSession())
  await clearShiftHeartbeat()
  if (!isLocalSession(session)) await orNoAnswer(backendClient.rpc('revoke_attendance_device_token', { _attendance_id: session ?? '' }))
}

/** Whether the phone's services follow the open session; "restart" asks for a new start. */
export async function reconcileNativeGeofence(session: { id: string } | null): Promise<'skipped' | 'stopped' | 'restart' | 'ok'> {
  if (!isAvailable()) return 'skipped'
  await flushNativeAttendanceEvents()
  const status = await orNoAnswer(VolmiraGeofence.status())
  if (!status) return 'skipped'
  if (!session) {
    if (status.active) await orNoAnswer(VolmiraGeofence.stopSession())
    return 'stopped'
  }
  if (isLocalSession(session.id)) return 'skipped'
  const { enabled } = await readGeofenceSettings()
  if (enabled && (!status.active || status.sessionId !== session.id)) return 'restart'
  const heartbeat = await shiftHeartbeatStatus()
  if (heartbeat && (!heartbeat.configured || heartbeat.sessionId !== session.id)) return 'restart'
  await orNoAnswer(enabled ? VolmiraGeofence.ensureRegistered() : VolmiraGeofence.stopSession())
  return enabled ? 'ok' : 'stopped'
}

// What the phone could not send by itself -------------------------------------------------------------------------------------

const SEND_LIMIT_MS = 10_000
let flushing: Promise<number> | undefined
/** A phone that forgets what was delivered gives it again. */
const delivered = new Set<string>()

/** Passes the events on that the phone has kept. Answers how many were delivered. */
export function flushNativeAttendanceEvents(): Promise<number> {
  flushing ??= flush().finally(() => {
    flushing = undefined
  })
  return flushing
}

async function flush(): Promise<number> {
  if (!isAvailable() || !navigator.onLine) return 0
  const events = (await orNoAnswer(VolmiraGeofence.drainPendingEvents()))?.events ?? []
  const ids: string[] = []
  for (const event of events) if (await deliver(event)) ids.push(event.id)
  if (ids.length > 0) await orNoAnswer(VolmiraGeofence.ackEvents({ ids }))
  // One of them may have ended the shift.
  if (ids.some((id) => !delivered.has(id))) void refreshHeads(queryClient, 'attendance')
  for (const id of ids) delivered.add(id)
  return ids.length
}

/** An event that the backend refuses would be refused again, so it counts as delivered. */
async function deliver({ endpoint, token, anonKey, body }: BufferedEvent): Promise<boolean> {
  const headers = { 'Content-Type': 'application/json', 'x-device-token': token, apikey: anonKey || getAnonKey() }
  try {
    const signal = AbortSignal.timeout(SEND_LIMIT_MS)
    const { status } = await fetch(endpoint, { method: 'POST', headers, body: JSON.stringify(body), signal })
    return status < 500
  } catch {
    return false
  }
}
