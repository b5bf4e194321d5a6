import { type LocationPermissionStatus, SETTINGS_STEPS } from '../locationAccuracy'

/** "info" is worth knowing, and needs no answer. */
type State = 'done' | 'warn' | 'todo' | 'info'
export type PermissionAction = 'askForeground' | 'askNotifications' | 'openNotificationSettings' | 'openSettings'
export type PermissionItem = {
  key: 'fg' | 'bg' | 'notif' | 'battery' | 'precise'
  title: string
  hint: string
  state: State
  steps?: readonly string[]
  action?: PermissionAction
}

export const ACTION_LABELS: Record<PermissionAction, string> = {
  askForeground: 'Ruxsat berish',
  askNotifications: 'Ruxsat berish',
  openNotificationSettings: 'Bildirishnoma sozlamasini ochish',
  openSettings: 'Sozlamalarni ochish',
}

/** What the phone should allow, the most important first. `foregroundOnly`: nobody is followed while his phone sleeps. */
export function permissionItems(status: LocationPermissionStatus, foregroundOnly: boolean): PermissionItem[] {
  if (status.platform === 'web') return [foregroundItem(status)]
  const items = [foregroundItem(status), notificationItem(status)]
  if (foregroundOnly) return items
  items.splice(1, 0, backgroundItem(status))
  return [...items, status.platform === 'ios' ? preciseItem(status) : batteryItem]
}

function foregroundItem({ platform, foreground }: LocationPermissionStatus): PermissionItem {
  const title = platform === 'web' ? 'Brauzer joylashuvi' : 'Joylashuv (ilovadan foydalanilganda)'
  const base = { key: 'fg', title } as const
  if (foreground === 'granted') return { ...base, hint: 'Ruxsat berilgan', state: 'done' }
  if (foreground !== 'denied') return { ...base, hint: 'Hali so‘ralmagan', state: 'todo', action: 'askForeground' }
  const steps = SETTINGS_STEPS[platform].foreground
  return { ...base, hint: 'Rad etilgan — «Keldim» ishlamaydi', state: 'warn', steps, action: 'openSettings' }
}

function backgroundItem({ platform, foreground, background }: LocationPermissionStatus): PermissionItem {
  const isIos = platform === 'ios'
  const base = { key: 'bg', title: `Fon kuzatuvi («Har doim${isIos ? '' : ' ruxsat berish'}»)` } as const
  if (background === 'granted') return { ...base, hint: 'Telefon qulflanganda ham davomat yuriladi', state: 'done' }
  const hint = isIos
    ? 'iOS «Har doim» oynasi bir marta chiqadi — keyin faqat Sozlamalardan'
    : 'Android 11+ da bu ruxsat faqat Sozlamalardan beriladi'
  if (foreground !== 'granted') return { ...base, hint, state: 'info' }
  return { ...base, hint, state: 'warn', steps: SETTINGS_STEPS[platform].background, action: 'openSettings' }
}

function notificationItem({ platform, notifications }: LocationPermissionStatus): PermissionItem {
  const isIos = platform === 'ios'
  const base = { key: 'notif', title: `Bildirishnomalar (${isIos ? 'tavsiya' : 'Android 13+ uchun shart'})` } as const
  if (notifications === 'granted') return { ...base, hint: 'Kuzatuv bildirishnomasi ko‘rinadi', state: 'done' }
  return {
    ...base,
    hint: isIos ? 'Ogohlantirishlar kelmaydi' : 'Ruxsatsiz fon xizmati ishga tushmaydi',
    state: isIos ? 'info' : 'warn',
    steps: SETTINGS_STEPS[platform].notifications,
    action: !isIos && notifications === 'denied' ? 'openNotificationSettings' : 'askNotifications',
  }
}

const batteryItem: PermissionItem = {
  key: 'battery',
  title: 'Batareya cheklovi',
  hint: 'Tekshirilmagan — «Cheklanmagan» qilib qo‘yish tavsiya etiladi',
  state: 'info',
  steps: SETTINGS_STEPS.android.extra,
  action: 'openSettings',
}

const preciseItem = ({ precise }: LocationPermissionStatus): PermissionItem => ({
  key: 'precise',
  title: 'Aniq joylashuv va fon yangilash',
  hint:
    precise === false
      ? '«Aniq joylashuv» o‘chirilgan — geofence noto‘g‘ri ishlaydi'
      : 'Aniq joylashuv yoqilgan — fon yangilash ham yoqilgani tekshirilsin',
  state: precise === false ? 'warn' : 'info',
  steps: SETTINGS_STEPS.ios.extra,
  action: 'openSettings',
})
