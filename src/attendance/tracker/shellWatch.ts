import { logFailure } from '#/core/backend/requests'
import { MINUTE_MS } from '#/core/days'
import { hasPassed } from '#/core/hasPassed'
import { getAttendanceMode } from '../attendanceMode'
import { classifyGeofence, haversineMeters } from '../branchArea'
import type { LocationSample } from '../capture/recordAttendance'
import { checkLocationPermissions, getPlatform, openAppSettings } from '../locationAccuracy'
import { BackgroundGeolocation, type WatchedPosition } from '../phonePlugins'
import { clearGeofenceState, type ExitHandlers, processGeofenceSample, TIME_TO_RETURN_MS } from './exitMachine'
import { clearFixHistory, findFaultOfFix } from './gpsFix'
import { notifyNativeThrottled } from './localNotices'
import { readPosition, sampleBase, type WatchedSession, withoutPosition } from './positionWatch'
import { updateTrackerStatus } from './trackerStatus'

const LOG_EVERY_MS = 5 * MINUTE_MS
const IDLE_AFTER_MS = 5 * MINUTE_MS
const MOVED_M = 10
const POSITION_LIMIT_MS = 20_000

const NOT_ALLOWED = 'Joylashuvga ruxsat berilmagan'

const settingsPath = () =>
  getPlatform() === 'ios'
    ? 'Sozlamalar → Volmira → Joylashuv → «Har doim» ni tanlang.'
    : 'Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv → «Har doim ruxsat berish».'

/** There is one watcher at a time. */
let watcher: Promise<string> | undefined

async function removeWatcher(): Promise<void> {
  const old = watcher
  watcher = undefined
  const id = await old?.catch(() => null)
  if (id) await BackgroundGeolocation.removeWatcher({ id })
}

/**
 * For a shell without Volmira's own service: it tells the position also while the application sleeps. Few of them are kept: one in five
 * minutes, and those at which somebody crosses the border of the area or that cannot be true. Returns the way to end it.
 */
export function watchInShell(session: WatchedSession, handlers: ExitHandlers): () => void {
  const base = sampleBase(session)
  let isOver = false
  let loggedAt = 0
  let believedAt = 0
  let loggedPlace: { latitude: number; longitude: number } | undefined
  let movedAt = Date.now()
  let wasInside: boolean | undefined
  let hasFailed = false

  const locate = ({ latitude, longitude, accuracy }: Pick<WatchedPosition, 'latitude' | 'longitude' | 'accuracy'>) => {
    const distance = haversineMeters(latitude, longitude, session.lat, session.lng)
    const isInside = classifyGeofence(distance, accuracy) === 'inside'
    return { latitude, longitude, accuracy, distance_from_branch: Math.round(distance), is_inside_radius: isInside }
  }
  /** A position that cannot be true proves no exit. */
  const keep = (sample: Omit<LocationSample, keyof typeof base>, isSound: boolean) =>
    void processGeofenceSample({ ...base, ...sample }, isSound ? handlers : undefined).catch((error) => logFailure('position log', error))

  function take(position: WatchedPosition): void {
    hasFailed = false
    const { latitude, longitude, accuracy, simulated } = position
    const fault = findFaultOfFix({ userId: session.userId, latitude, longitude, accuracy, isMock: simulated })
    const place = locate(position)
    const isInside = place.is_inside_radius
    const now = Date.now()
    if (!loggedPlace || haversineMeters(loggedPlace.latitude, loggedPlace.longitude, latitude, longitude) >= MOVED_M) movedAt = now

    const crossing = !fault && wasInside !== undefined && wasInside !== isInside && (isInside ? 'geofence_enter' : 'geofence_exit')
    if (!fault) wasInside = isInside
    updateTrackerStatus({ gps: 'on', ...(!fault && { inside: isInside ? 'in' : 'out' }) })
    // Whoever is away counts as soon as his time to return is over, whatever the phone has made up meanwhile.
    const isAwayTooLong = !isInside && now - believedAt > TIME_TO_RETURN_MS
    if (!fault && !crossing && !isAwayTooLong && !hasPassed(LOG_EVERY_MS, loggedAt)) return

    loggedAt = now
    if (!fault) believedAt = now
    loggedPlace = { latitude, longitude }
    const usual = now - movedAt > IDLE_AFTER_MS ? 'idle_native_bg' : 'native_bg'
    keep({ ...place, event_type: fault ?? (crossing || usual) }, !fault)
    if (crossing === 'geofence_exit') {
      const distance = `Filialdan ${place.distance_from_branch} m uzoqlikdasiz.`
      const whatFollows = getAttendanceMode() === 'strict' ? ' 3 daqiqa ichida qaytmasangiz, avtomatik chiqish bo‘ladi.' : ''
      void notifyNativeThrottled('geofence_exit', { title: 'Ish hududidan chiqdingiz', body: distance + whatFollows })
    } else if (crossing) {
      void notifyNativeThrottled('geofence_return', { title: 'Ish hududiga qaytdingiz', body: 'Davomat sessiyasi davom etmoqda.' })
    }
  }

  function fail({ code }: { code?: string }): void {
    updateTrackerStatus({ gps: 'off' })
    const isRefused = code === 'NOT_AUTHORIZED'
    const text = isRefused
      ? { title: NOT_ALLOWED, body: `Davomat kuzatuvi to‘xtadi. ${settingsPath()}` }
      : { title: 'GPS o‘chirilgan', body: 'Davomat uchun GPS yoqilgan bo‘lishi shart. Sozlamalardan yoqing.' }
    if (!hasFailed) void notifyNativeThrottled('gps_off', text)
    if (isRefused) void openAppSettings()
    hasFailed = true
  }

  async function start(): Promise<void> {
    const { foreground } = await checkLocationPermissions()
    if (isOver) return
    if (foreground !== 'granted') return notifyNativeThrottled('gps_off', { title: NOT_ALLOWED, body: settingsPath() })
    await removeWatcher()
    if (isOver) return
    watcher = BackgroundGeolocation.addWatcher(
      { backgroundTitle: 'Volmira', backgroundMessage: 'GPS faol', requestPermissions: true, stale: false, distanceFilter: 0 },
      (position, error) => {
        if (isOver) return
        if (position) take(position)
        else if (error) fail(error)
      },
    )
    await watcher
  }

  /** The watcher of some phones falls silent. */
  async function lookAfterIt(): Promise<void> {
    if (!hasPassed(LOG_EVERY_MS + MINUTE_MS, loggedAt)) return
    const coords = await readPosition(POSITION_LIMIT_MS).catch(() => null)
    if (isOver) return
    if (!coords) return keep({ ...withoutPosition, event_type: 'tracking_stopped' }, false)
    loggedAt = Date.now()
    const { latitude, longitude, accuracy } = coords // a browser's position has getters, which a spread leaves out
    const fault = findFaultOfFix({ userId: session.userId, latitude, longitude, accuracy })
    keep({ ...locate(coords), event_type: 'native_watchdog' }, !fault)
  }

  start().catch((error) => console.error('[native-bg-tracker] init failed:', error))
  const timer = setInterval(() => void lookAfterIt(), MINUTE_MS)
  return () => {
    isOver = true
    clearInterval(timer)
    removeWatcher().catch((error) => logFailure('removeWatcher', error))
    clearGeofenceState(base)
    clearFixHistory(session.userId)
  }
}
