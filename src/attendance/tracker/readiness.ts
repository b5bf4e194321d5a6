import { DAY_MS } from '#/core/days'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { nativeKvGet, nativeKvSet } from '#/core/lifecycle/keyValueStore'
import { isAndroidApp, isNativeShell } from '#/device/platform'
import { getAttendanceMode } from '../attendanceMode'
import {
  checkLocationPermissions,
  ensureHighAccuracy,
  openAppSettings,
  requestBackgroundPermission,
  requestNotificationPermission,
} from '../locationAccuracy'
import { orNoAnswer } from '../nativeTimeout'
import { batteryOptimizationIgnored, canDrawOverlays, openOverlaySettings } from '../workShift'

type ReadinessKey = 'location_always' | 'notifications' | 'gps' | 'battery' | 'internet' | 'overlay' | 'autostart'
/** `ok` is null when the phone cannot tell. */
export type ReadinessItem = { key: ReadinessKey; label: string; ok: boolean | null; critical: boolean }
export type TrackingReadiness = { items: ReadinessItem[]; full: boolean; criticalMissing: boolean; manufacturer: string }

const AUTOSTART_KEY = 'attendance_autostart_confirmed_at'
const GPS_LIMIT_MS = 3000

/** What this phone still needs, so that it can follow a session while it sleeps. Never fails. */
export async function checkTrackingReadiness(): Promise<TrackingReadiness> {
  const [device, status, battery, hasAutostart, overlay] = await Promise.all([
    orNoAnswer(getDeviceInfo()),
    orNoAnswer(checkLocationPermissions()),
    batteryOptimizationIgnored(),
    isAutostartConfirmed(),
    canDrawOverlays(),
  ])
  const gps = status?.foreground === 'granted' ? await ensureHighAccuracy(GPS_LIMIT_MS) : 'unavailable'
  const isGpsOff = status?.state === 'gps_off' || gps === 'denied'
  const item = (key: ReadinessKey, label: string, ok: boolean | null, critical = false) => ({ key, label, ok, critical })
  const items = [
    item('location_always', 'Joylashuv ruxsati «Doim»', status?.background === 'granted', true),
    item('notifications', 'Bildirishnoma ruxsati', status && status.notifications !== 'denied'),
    item('gps', 'GPS yoqilgan', gps === 'enabled' || (isGpsOff ? false : null)),
    item('battery', 'Batareya optimallashtirishdan chiqarilgan', battery),
    item('internet', 'Internet', navigator.onLine),
    item('overlay', 'Ekran ustida belgi', overlay),
    item('autostart', 'Avto-ishga tushirish (qo‘lda tasdiq)', hasAutostart),
  ]
  return {
    items,
    full: items.every(({ ok }) => ok === true),
    criticalMissing: items.some(({ ok, critical }) => critical && ok !== true),
    manufacturer: (device?.manufacturer ?? 'unknown').toLowerCase(),
  }
}

/** As it is kept with a check-in: "full", or what was missing. */
export function describeReadiness({ items, full }: TrackingReadiness): string {
  if (full) return 'full'
  return `incomplete:${items.flatMap(({ key, ok }) => (ok === true ? [] : key)).join(',')}`
}

/** Asks the user for it, or opens the settings in which he finds it. False when the phone did neither. */
export async function fixReadinessItem(key: ReadinessKey): Promise<boolean> {
  const isFixed = await FIXES[key]?.().catch(() => false)
  return isFixed !== false || openAppSettings()
}

/** False leads to the settings of the application. */
const FIXES: Partial<Record<ReadinessKey, () => Promise<boolean>>> = {
  location_always: async () => {
    const { status, openedSettings } = await requestBackgroundPermission()
    return status.background === 'granted' || openedSettings
  },
  notifications: async () => (await requestNotificationPermission()).notifications !== 'denied',
  gps: async () => {
    await ensureHighAccuracy()
    return true
  },
  battery: async () => false,
  overlay: openOverlaySettings,
  autostart: async () => false,
}

/** Phones do not tell whether it is on, so their users do. */
export const confirmAutostart = (): Promise<void> => nativeKvSet(AUTOSTART_KEY, Date.now())
export const isAutostartConfirmed = async (): Promise<boolean> => (await orNoAnswer(nativeKvGet(AUTOSTART_KEY))) !== null
export const confirmBatteryUnrestricted = (): Promise<void> => nativeKvSet('attendance_battery_confirmed_at', Date.now())

const BATTERY_ASKED_KEY = 'battery_opt_asked_at'
const ASKED_AGAIN_MS = 14 * DAY_MS

async function shouldAskBatteryOptimization(): Promise<boolean> {
  return isAndroidApp() && Date.now() - ((await orNoAnswer(nativeKvGet<number>(BATTERY_ASKED_KEY))) ?? 0) > ASKED_AGAIN_MS
}

/** What somebody who has just come should still change on his phone, for a pharmacy that follows its staff. */
export async function strictModeRecommendations(): Promise<string[]> {
  if (!isNativeShell() || getAttendanceMode() !== 'strict') return []
  const status = await orNoAnswer(checkLocationPermissions())
  if (!status) return ['Ruxsat holatini tekshirib bo‘lmadi. Sozlamalarni qo‘lda tekshiring.']
  const lines: string[] = []
  if (status.precise === false) lines.push('«Aniq joylashuv» o‘chiq — telefon sozlamalarida yoqing.')
  if (status.background !== 'granted') {
    lines.push('Joylashuv ruxsati «Doimo ruxsat» emas — ilova yopilganda davomat kuzatilmaydi.')
  }
  if (await shouldAskBatteryOptimization()) {
    await nativeKvSet(BATTERY_ASKED_KEY, Date.now())
    lines.push('Batareya uchun «Cheklovsiz» rejimi tavsiya qilinadi (ixtiyoriy).')
  }
  return lines
}
