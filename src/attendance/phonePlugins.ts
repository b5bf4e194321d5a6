import { registerPlugin } from '@capacitor/core'

// The services of the phone's shell that follow an open session. They go on while the application sleeps.

/** What the notice of the running shift shows besides the time. */
export type TrackerStatus = { inside: 'in' | 'out' | '?'; gps: 'on' | 'off' | '?'; net: 'on' | 'off'; todayPrevMs: number }

export type ShiftStatus = {
  running: boolean
  trackerState?: string
  /** In metres, as the accuracy. */
  distance?: number
  accuracy?: number
  fixAgeMs?: number
  mock?: boolean
  /** When the service saw its person leave the area; 0 while he is there. */
  exitDoneAt?: number
}

export type Heartbeat = {
  sessionId: string
  deviceToken: string
  endpointUrl: string
  anonKey: string
  deviceId: string
  appVersion: string
  lat: number
  lng: number
  radiusM: number
}

export type ShiftDiagnostics = {
  logs: { t: number; tag: string; msg: string }[]
  running?: boolean
  shiftOpen?: boolean
  tokenInvalid?: boolean
  sessionId?: string | null
  currentSessionId?: string | null
  manufacturer?: string
  model?: string
  lastHeartbeatAt?: number
  /** The HTTP status; -1 when there was no network. */
  lastHeartbeatCode?: number
  lastHeartbeatResult?: string
  lastHeartbeats?: { at: number; code: number; source: string }[]
  queueSize?: number
  queueOldestAt?: number
  batteryOptimizationIgnored?: boolean
  wakeLockHeld?: boolean
  gpsEnabled?: boolean
  mockDetected?: boolean
}

/** The sign of an open shift over other applications. */
export type BubbleStatus = {
  permissionDeclared?: boolean
  canDrawOverlays?: boolean
  serviceRunning?: boolean
  shiftOpen?: boolean
  bubbleEnabled?: boolean
  bubbleAttached?: boolean
  appVisible?: boolean
  lastShowAttemptAt?: number
  lastError?: string
  manufacturer?: string
  model?: string
  sdk?: number
}

type Done = { ok?: unknown }
type Listener = { remove(): Promise<void> }
type BackendAddress = { endpointUrl: string; anonKey: string }

export const WorkShift = registerPlugin<{
  start(shift: { startedAt: number; title: string; body: string } & TrackerStatus): Promise<Done>
  stop(options: { body: string }): Promise<Done>
  update(status: TrackerStatus): Promise<Done>
  status(): Promise<ShiftStatus>
  restore(): Promise<void>
  checkNotifications(): Promise<{ display?: unknown }>
  requestNotifications(): Promise<{ display?: unknown }>
  openNotificationSettings(): Promise<Done>
  consumeLink(): Promise<{ link?: string | null }>
  addListener(event: 'shiftLink', listener: (event: { link?: string }) => void): Promise<Listener>
  getBubbleStatus(): Promise<BubbleStatus>
  setBubbleEnabled(options: { enabled: boolean }): Promise<void>
  testBubble(): Promise<Done>
  canDrawOverlays(): Promise<Done>
  openOverlaySettings(): Promise<Done>
  openBackgroundSettings(): Promise<{ opened?: string }>
  setHeartbeat(heartbeat: Heartbeat & { attendanceMode: string }): Promise<Done>
  updateBackend(backend: BackendAddress): Promise<void>
  clearHeartbeat(): Promise<void>
  heartbeatStatus(): Promise<{ configured?: unknown; sessionId?: string | null }>
  diagnostics(): Promise<Partial<ShiftDiagnostics>>
  logEvent(entry: { tag: string; msg: string }): Promise<void>
  isIgnoringBatteryOptimizations(): Promise<{ value: boolean }>
  requestIgnoreBatteryOptimizations(): Promise<Done>
}>('WorkShift')

/** `body` is as the service wrote it, and is passed on unread. */
export type BufferedEvent = { id: string; endpoint: string; token: string; anonKey?: string; body: unknown }

export const VolmiraGeofence = registerPlugin<{
  status(): Promise<{ deviceId?: string; active?: boolean; sessionId?: string | null }>
  startSession(session: Heartbeat & Record<string, unknown>): Promise<Done & { reason?: string }>
  stopSession(): Promise<Done>
  ensureRegistered(): Promise<Done>
  drainPendingEvents(): Promise<{ events?: BufferedEvent[] }>
  ackEvents(options: { ids: string[] }): Promise<Done>
  updateBackend(backend: BackendAddress): Promise<void>
}>('VolmiraGeofence')

export type WatchedPosition = { latitude: number; longitude: number; accuracy: number | null; simulated: boolean }
type WatcherOptions = {
  backgroundTitle: string
  backgroundMessage: string
  requestPermissions: boolean
  stale: boolean
  distanceFilter: number
}

export const BackgroundGeolocation = registerPlugin<{
  checkPermissions(): Promise<Partial<Record<'location' | 'background' | 'always', string>>>
  requestPermissions(): Promise<{ location?: string }>
  openSettings(): Promise<void>
  addWatcher(options: WatcherOptions, take: (position?: WatchedPosition, error?: { code?: string }) => void): Promise<string>
  removeWatcher(options: { id: string }): Promise<void>
}>('BackgroundGeolocation')
