import { Capacitor, registerPlugin } from '@capacitor/core'
import { withTimeout } from '#/core/backend/requests'
import { DAY_MS } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { askUser } from '#/device/askUser'
import { isAndroidApp } from '#/device/platform'
import { orNoAnswer, withNativeTimeout } from './nativeTimeout'
import { BackgroundGeolocation } from './phonePlugins'
import { nativeNotificationState } from './workShift'

export type AppPlatform = 'android' | 'ios' | 'web'
type Permission = 'granted' | 'denied' | 'prompt' | 'unsupported'

/** What the application may know of the phone's whereabouts, with a verdict and its words for the user. */
export type LocationPermissionStatus = {
  platform: AppPlatform
  /** While the application is in use. */
  foreground: Permission
  /** At all times; browsers have no such permission. */
  background: Permission
  /** Null where it is not known. */
  precise: boolean | null
  notifications: 'granted' | 'denied' | 'unsupported' | null
  batteryUnrestricted: null
  state: 'unsupported' | 'gps_off' | 'denied' | 'prompt' | 'restricted_while_in_use' | 'granted'
  title: string
  description: string
  steps: readonly string[]
}

type Steps = Record<'foreground' | 'background' | 'notifications' | 'extra', readonly string[]>

const CHECK_AGAIN = 'Ilovaga qayting va «Qayta tekshirish» tugmasini bosing'

export const SETTINGS_STEPS: Record<AppPlatform, Steps> = {
  android: {
    foreground: [
      'Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv',
      '«Ilovadan foydalanilganda» yoki «Har doim ruxsat berish» ni tanlang',
      CHECK_AGAIN,
    ],
    background: [
      'Sozlamalar → Ilovalar → Volmira → Ruxsatlar → Joylashuv',
      '«Har doim ruxsat berish» ni tanlang (Android 11+ da faqat shu yerdan beriladi)',
      '«Aniq joylashuvdan foydalanish» yoqilgan bo‘lsin',
      CHECK_AGAIN,
    ],
    notifications: [
      'Sozlamalar → Ilovalar → Volmira → Bildirishnomalar',
      'Bildirishnomalarni yoqing (Android 13+ da fon xizmati usiz ishlamaydi)',
    ],
    extra: [
      'Sozlamalar → Ilovalar → Volmira → Batareya',
      '«Cheklanmagan» (Unrestricted) ni tanlang — aks holda tizim fon kuzatuvini to‘xtatadi',
    ],
  },
  ios: {
    foreground: ['Sozlamalar → Volmira → Joylashuv', '«Ilovadan foydalanilganda» yoki «Har doim» ni tanlang', CHECK_AGAIN],
    background: [
      'Sozlamalar → Volmira → Joylashuv → «Har doim»',
      '«Aniq joylashuv» (Precise Location) yoqilgan bo‘lsin',
      'Sozlamalar → Umumiy → Fon rejimida yangilash — Volmira yoqilsin',
      CHECK_AGAIN,
    ],
    notifications: ['Sozlamalar → Volmira → Bildirishnomalar', 'Bildirishnomalarga ruxsat bering'],
    extra: ['Sozlamalar → Volmira → Joylashuv → «Aniq joylashuv» yoqilsin', 'Sozlamalar → Umumiy → Fon rejimida yangilash yoqilsin'],
  },
  web: {
    foreground: [
      'Brauzer manzil satrining chap tomonidagi 🔒 belgisini bosing',
      '«Joylashuv» (Location) bandini «Ruxsat berish» ga o‘zgartiring',
      'Sahifani yangilang yoki «Qayta tekshirish» tugmasini bosing',
    ],
    background: ['Brauzerda to‘liq fon kuzatuvi mavjud emas — mobil ilovadan foydalaning'],
    notifications: [],
    extra: [],
  },
}

export function getPlatform(): AppPlatform {
  const platform = Capacitor.isNativePlatform() ? Capacitor.getPlatform() : 'web'
  return platform === 'android' || platform === 'ios' ? platform : 'web'
}

// Verdict --------------------------------------------------------------------------------------------------------------------

type Facts = Pick<LocationPermissionStatus, 'platform' | 'foreground' | 'background' | 'precise' | 'notifications'>
type Verdict = Pick<LocationPermissionStatus, 'state' | 'title' | 'description' | 'steps'>

export function describePermissions(facts: Facts, isGpsOff = false): LocationPermissionStatus {
  return { ...facts, batteryUnrestricted: null, ...verdictOf(facts, isGpsOff) }
}

function verdictOf({ platform, foreground, background }: Facts, isGpsOff: boolean): Verdict {
  const isIos = platform === 'ios'
  if (foreground === 'unsupported') {
    return {
      state: 'unsupported',
      title: 'Qurilma joylashuvni qo‘llab-quvvatlamaydi',
      description: 'Ushbu qurilma yoki brauzerda GPS mavjud emas. Boshqa qurilmadan foydalaning.',
      steps: [],
    }
  }
  if (isGpsOff) {
    return {
      state: 'gps_off',
      title: 'GPS xizmati o‘chirilgan',
      description: 'Qurilmada joylashuv (GPS) xizmati o‘chirilgan. Sozlamalardan yoqing.',
      steps: [
        ...(isIos
          ? ['Sozlamalar → Maxfiylik va xavfsizlik → Joylashuv xizmatlari — yoqing']
          : ['Telefon sozlamalari → Joylashuv (Location) — yoqing', 'Aniqlikni «Yuqori» qilib qo‘ying']),
        '«Qayta tekshirish» tugmasini bosing',
      ],
    }
  }
  if (foreground === 'denied') {
    return {
      state: 'denied',
      title: 'Joylashuvga ruxsat berilmagan',
      description: 'Ruxsatsiz «Keldim» tugmasi ishlamaydi. Davomat belgilash uchun joylashuvga ruxsat bering.',
      steps: SETTINGS_STEPS[platform].foreground,
    }
  }
  if (foreground === 'prompt') {
    return {
      state: 'prompt',
      title: 'Davomat uchun joylashuvga ruxsat kerak',
      description: 'Keldim/Ketdim va fon kuzatuvi ishlashi uchun joylashuvga ruxsat berishingiz kerak.',
      steps: [],
    }
  }
  if (background !== 'granted' && background !== 'unsupported') {
    return {
      state: 'restricted_while_in_use',
      title: isIos ? '«Har doim» ruxsati berilmagan' : 'Fon kuzatuvi uchun ruxsat to‘liq emas',
      description: isIos
        ? 'Hozir joylashuv faqat ilova ochiq bo‘lganda o‘qiladi. Telefon qulflanganda davomat uzilib qolishi mumkin.'
        : 'Fon ruxsati («Har doim ruxsat berish») yo‘q. Ilova yopilganda davomat kuzatuvi to‘xtaydi.',
      steps: SETTINGS_STEPS[platform].background,
    }
  }
  return { state: 'granted', title: 'Joylashuvga ruxsat berilgan', description: 'Davomat kuzatuvi to‘liq ishlaydi.', steps: [] }
}

// What the phone says ----------------------------------------------------------------------------------------------------------

const LocationAccuracy = registerPlugin<{ ensureHighAccuracy(): Promise<{ status?: unknown }> }>('LocationAccuracy')

/** A shell that lacks a service or an operation only says so when it is called. */
const isMissing = (error: unknown) => (error as { code?: unknown } | null)?.code === 'UNIMPLEMENTED'

/** The shell's own service; null when it has none. */
const loadGeolocation = async () => (Capacitor.isPluginAvailable('Geolocation') ? import('@capacitor/geolocation') : null)

const LOCATION = { permissions: ['location', 'coarseLocation'] } as const

type LocationPermissions = { location?: string; coarseLocation?: string }

/** While location is switched off in the phone, its service neither tells nor asks for permissions. That of the background does both. */
const isSwitchedOff = (error: unknown) => (error as { code?: unknown } | null)?.code === 'OS-PLUG-GLOC-0007'

export async function readLocationPermissions(): Promise<LocationPermissions & { isSwitchedOff?: boolean }> {
  const { Geolocation } = await import('@capacitor/geolocation')
  try {
    return await Geolocation.checkPermissions()
  } catch (error) {
    if (!isSwitchedOff(error)) throw error
    return { ...(await BackgroundGeolocation.checkPermissions()), isSwitchedOff: true }
  }
}

/** Asks for the exact position, and for the rough one. Shared with whoever asks at the same time. */
export async function askForLocation(): Promise<LocationPermissions> {
  const { Geolocation } = await import('@capacitor/geolocation')
  return askUser('location', () =>
    Geolocation.requestPermissions({ permissions: [...LOCATION.permissions] }).catch((error): Promise<LocationPermissions> => {
      if (!isSwitchedOff(error)) throw error
      return BackgroundGeolocation.requestPermissions()
    }),
  )
}

/** Asks nothing of the user. */
export async function checkLocationPermissions(): Promise<LocationPermissionStatus> {
  const platform = getPlatform()
  if (platform === 'web') return describeBrowser(navigator.geolocation ? await queryBrowser() : 'unsupported')
  const notifications = await notificationState(false)
  const service = await loadGeolocation().catch(() => null)
  if (!service) return describePermissions({ platform, foreground: 'unsupported', background: 'unsupported', precise: null, notifications })

  const { location, coarseLocation } = { ...(await orNoAnswer(readLocationPermissions())) }
  const isGranted = location === 'granted' || coarseLocation === 'granted'
  const foreground = isGranted ? 'granted' : location === 'denied' ? 'denied' : 'prompt'
  const precise = isGranted ? location === 'granted' && coarseLocation !== 'denied' : null
  const background = isGranted ? await backgroundState(platform) : 'prompt'
  return describePermissions({ platform, foreground, background, precise, notifications })
}

const describeBrowser = (foreground: Permission, isGpsOff = false) =>
  describePermissions({ platform: 'web', foreground, background: 'unsupported', precise: null, notifications: null }, isGpsOff)

async function queryBrowser(): Promise<Permission> {
  try {
    return (await navigator.permissions.query({ name: 'geolocation' })).state
  } catch {
    return 'prompt'
  }
}

/** The system asks for this only once on a device. Afterwards the settings are the only way. */
const askedKey = (platform: AppPlatform) => (platform === 'ios' ? 'ios_always_permission_asked' : 'android_bg_permission_asked')
const wasAsked = (platform: AppPlatform) => deviceStore.get(askedKey(platform)) === '1'

export const androidBackgroundPromptExhausted = (): boolean => getPlatform() === 'android' && wasAsked('android')
export const iosAlwaysPromptExhausted = (): boolean => getPlatform() === 'ios' && wasAsked('ios')

async function backgroundState(platform: AppPlatform): Promise<Permission> {
  try {
    const { location, background, always } = await withNativeTimeout(BackgroundGeolocation.checkPermissions())
    const answer = location ?? background ?? always
    return answer === 'granted' || answer === 'denied' ? answer : 'prompt'
  } catch (error) {
    return isMissing(error) && wasAsked(platform) ? 'granted' : 'prompt'
  }
}

async function notificationState(ask: boolean): Promise<LocationPermissionStatus['notifications']> {
  if (getPlatform() === 'web') return null
  const known = await nativeNotificationState(ask)
  if (known) return known
  try {
    const { LocalNotifications } = await import('@capacitor/local-notifications')
    const { display } = await withNativeTimeout(LocalNotifications.checkPermissions())
    if (display === 'granted' || !ask) return display === 'granted' ? 'granted' : 'denied'
    const answer = await askUser('notifications', () => LocalNotifications.requestPermissions())
    return answer.display === 'granted' ? 'granted' : 'denied'
  } catch {
    return 'unsupported'
  }
}

/** Whether a position can be had at all. */
function probeLocationService(): Promise<'granted' | 'denied' | 'off'> {
  return new Promise((resolve) => {
    if (!navigator.geolocation) return resolve('off')
    navigator.geolocation.getCurrentPosition(
      () => resolve('granted'),
      ({ code }) => resolve(code === 1 ? 'denied' : 'off'),
      { enableHighAccuracy: true, timeout: 12_000 },
    )
  })
}

// What the user is asked -------------------------------------------------------------------------------------------------------

const DENIED_KEY = 'location_permission_denied_at'
const RECENT_MS = DAY_MS

export const markPermissionDenied = () => deviceStore.set(DENIED_KEY, String(Date.now()))
export const clearPermissionDenied = (): void => deviceStore.remove(DENIED_KEY)

/** Whoever has refused within the last day is not asked again on the way. */
export const wasRecentlyDenied = (): boolean => !hasPassed(RECENT_MS, Number(deviceStore.get(DENIED_KEY)))

function noteAnswer(foreground: Permission): void {
  if (foreground === 'denied') markPermissionDenied()
  else clearPermissionDenied()
}

export async function requestForegroundPermission(): Promise<LocationPermissionStatus> {
  if (getPlatform() === 'web') return requestInBrowser()
  if (!(await loadGeolocation().catch(() => null))) return checkLocationPermissions()
  await askForLocation().catch(() => {})
  const status = await checkLocationPermissions()
  noteAnswer(status.foreground)
  const isGpsOff = status.foreground === 'granted' && (await probeLocationService()) === 'off'
  return isGpsOff ? describePermissions(status, true) : status
}

async function requestInBrowser(): Promise<LocationPermissionStatus> {
  if (!navigator.geolocation) return describeBrowser('unsupported')
  // A browser asks its user by itself, when it is to tell the position.
  const answer = await ((await queryBrowser()) === 'prompt' ? askUser('location', probeLocationService) : probeLocationService())
  if (answer === 'off') return describeBrowser('granted', true)
  noteAnswer(answer)
  return describeBrowser(answer)
}

export async function requestBackgroundPermission(): Promise<{ status: LocationPermissionStatus; openedSettings: boolean }> {
  const platform = getPlatform()
  if (platform === 'web') return { status: await checkLocationPermissions(), openedSettings: false }
  if (!wasAsked(platform)) {
    deviceStore.set(askedKey(platform), '1')
    const couldAsk = await askUser('background', () => BackgroundGeolocation.requestPermissions()).then(
      () => true,
      (error) => !isMissing(error),
    )
    if (couldAsk) {
      const status = await checkLocationPermissions()
      return { status, openedSettings: status.background !== 'granted' && (await openAppSettings()) }
    }
    deviceStore.remove(askedKey(platform))
  }
  const openedSettings = await openAppSettings()
  return { status: await checkLocationPermissions(), openedSettings }
}

export async function requestNotificationPermission(): Promise<LocationPermissionStatus> {
  await notificationState(true)
  return checkLocationPermissions()
}

/** Everything that attendance needs, one question after another. */
export async function requestLocationPermissions(): Promise<LocationPermissionStatus> {
  let status = await requestForegroundPermission()
  if (status.foreground !== 'granted' || status.platform === 'web') return status
  if (status.background !== 'granted') ({ status } = await requestBackgroundPermission())
  return status.platform === 'android' && status.notifications === 'denied' ? requestNotificationPermission() : status
}

/** Android offers the exact position once more to whoever has allowed the rough one only. */
export async function requestPreciseLocationPermission(): Promise<LocationPermissionStatus> {
  if (getPlatform() === 'android') await askForLocation().catch(() => {})
  return withNativeTimeout(checkLocationPermissions())
}

/** Whether the phone has opened the settings of the application. */
export async function openAppSettings(): Promise<boolean> {
  if (getPlatform() === 'web') return false
  return withNativeTimeout(BackgroundGeolocation.openSettings()).then(
    () => true,
    () => false,
  )
}

/** Has the phone switch its exact positioning on. "unavailable" also when it does not answer in time. */
export async function ensureHighAccuracy(limitMs = 20_000): Promise<'enabled' | 'denied' | 'unavailable'> {
  if (!isAndroidApp()) return 'unavailable'
  const answer = await withTimeout(LocationAccuracy.ensureHighAccuracy(), limitMs).catch(() => null)
  return answer?.status === 'enabled' || answer?.status === 'denied' ? answer.status : 'unavailable'
}
