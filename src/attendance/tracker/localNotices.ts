import { hasPassed } from '#/core/hasPassed'
import { isNativeShell } from '#/device/platform'
import { requestNotificationPermission } from '../locationAccuracy'
import { withNativeTimeout } from '../nativeTimeout'

type LocalNotice = { id: number; title: string; body: string; ongoing?: boolean; autoCancel?: boolean; silent?: boolean }

const LOOK = { smallIcon: 'ic_stat_volmira', largeIcon: 'ic_volmira_large', iconColor: '#C8A24A' }

/** In the phone's own list of notices. One with the same id takes its place. Throws where the phone does not show it, or hangs. */
export async function showLocalNotice(notice: LocalNotice): Promise<void> {
  if (!isNativeShell()) throw new Error('A browser has no such notices')
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  await withNativeTimeout(LocalNotifications.schedule({ notifications: [{ ...LOOK, ...notice }] }))
}

export async function cancelLocalNotice(id: number): Promise<void> {
  if (!isNativeShell()) return
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  await withNativeTimeout(LocalNotifications.cancel({ notifications: [{ id }] }))
}

let wasAsked = false

/** Asks for the permission, once a run of the application. */
export async function askForNotices(): Promise<void> {
  if (wasAsked || !isNativeShell()) return
  wasAsked = true
  await requestNotificationPermission().catch(() => {})
}

const SILENCE_MS = 5 * 60_000
const shownAt = new Map<string, number>()

/** Of one kind there is at most one notice in five minutes. */
export async function notifyNativeThrottled(kind: string, text: { title: string; body: string }): Promise<void> {
  if (!isNativeShell() || !hasPassed(SILENCE_MS, shownAt.get(kind) ?? 0)) return
  shownAt.set(kind, Date.now())
  try {
    await askForNotices()
    await showLocalNotice({ id: Date.now() % 2_000_000_000, ...text, autoCancel: true })
  } catch (error) {
    console.warn('[native-notify] schedule failed:', error)
  }
}
