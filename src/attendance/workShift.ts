import { Capacitor, registerPlugin } from '@capacitor/core'
import { isAndroidApp } from '#/device/platform'
import { askUser } from './askUser'
import { withNativeTimeout } from './nativeTimeout'

/** Volmira's own service in the Android shell, which goes on when the application sleeps. */
type WorkShiftPlugin = {
  restore(): Promise<void>
  checkNotifications(): Promise<{ display?: unknown }>
  requestNotifications(): Promise<{ display?: unknown }>
  setBubbleEnabled(options: { enabled: boolean }): Promise<void>
  canDrawOverlays(): Promise<{ ok?: unknown }>
  openOverlaySettings(): Promise<{ ok?: unknown }>
  heartbeatStatus(): Promise<{ configured?: unknown; sessionId?: string | null }>
}

const WorkShift = registerPlugin<WorkShiftPlugin>('WorkShift')

export const hasNativeWorkShift = (): boolean => isAndroidApp() && Capacitor.isPluginAvailable('WorkShift')

/** Null when the shell has no such service, or one that fails or hangs. */
async function answerOf<T>(call: () => Promise<T>): Promise<T | null> {
  if (!hasNativeWorkShift()) return null
  return withNativeTimeout(call()).catch(() => null)
}

export const restoreNativeShift = async (): Promise<void> => void (await answerOf(() => WorkShift.restore()))

/** Null when the service does not know. With `ask` the phone puts the question to its user. */
export async function nativeNotificationState(ask: boolean): Promise<'granted' | 'denied' | null> {
  const answer =
    ask && hasNativeWorkShift()
      ? await askUser('notifications', () => WorkShift.requestNotifications()).catch(() => null)
      : await answerOf(() => WorkShift.checkNotifications())
  if (typeof answer?.display !== 'string') return null
  return answer.display === 'granted' ? 'granted' : 'denied'
}

export const setBubbleEnabled = async (enabled: boolean): Promise<void> =>
  void (await answerOf(() => WorkShift.setBubbleEnabled({ enabled })))

export async function canDrawOverlays(): Promise<boolean | null> {
  const answer = await answerOf(() => WorkShift.canDrawOverlays())
  return typeof answer?.ok === 'boolean' ? answer.ok : null
}

export const openOverlaySettings = async (): Promise<boolean> => (await answerOf(() => WorkShift.openOverlaySettings()))?.ok === true

/** For which session the service reports. */
export async function shiftHeartbeatStatus(): Promise<{ configured: boolean; sessionId: string | null } | null> {
  const status = await answerOf(() => WorkShift.heartbeatStatus())
  return typeof status?.configured === 'boolean' ? { configured: status.configured, sessionId: status.sessionId ?? null } : null
}
