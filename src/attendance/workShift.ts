import { Capacitor } from '@capacitor/core'
import { askUser } from '#/device/askUser'
import { isAndroidApp } from '#/device/platform'
import { getAttendanceMode } from './attendanceMode'
import { orNoAnswer } from './nativeTimeout'
import { type BubbleStatus, type Heartbeat, type ShiftDiagnostics, type ShiftStatus, type TrackerStatus, WorkShift } from './phonePlugins'

export const hasNativeWorkShift = (): boolean => isAndroidApp() && Capacitor.isPluginAvailable('WorkShift')

/** Null when the shell has no such service, or one that fails or hangs. */
const answerOf = async <T>(call: () => Promise<T>): Promise<T | null> => (hasNativeWorkShift() ? orNoAnswer(call()) : null)
const isDone = async (call: () => Promise<{ ok?: unknown }>): Promise<boolean> => (await answerOf(call))?.ok === true

// The notice of the running shift ---------------------------------------------------------------------------------------------

/** A service that runs already keeps its time and only takes up the new status. */
export async function startNativeShift(startedAt: number, body: string, status: TrackerStatus): Promise<boolean> {
  if ((await nativeShiftStatus())?.running) return updateNativeShift(status)
  return isDone(() => WorkShift.start({ startedAt, title: 'Volmira ilova', body, ...status }))
}

export const stopNativeShift = (body: string): Promise<boolean> => isDone(() => WorkShift.stop({ body }))
export const updateNativeShift = (status: TrackerStatus): Promise<boolean> => isDone(() => WorkShift.update(status))
export const nativeShiftStatus = (): Promise<ShiftStatus | null> => answerOf(() => WorkShift.status())
export const restoreNativeShift = async (): Promise<void> => void (await answerOf(() => WorkShift.restore()))

/** Where the notice that was tapped leads, once. */
export const consumeShiftLink = async (): Promise<string | null> => (await answerOf(() => WorkShift.consumeLink()))?.link ?? null

/** Hears of later taps; returns the way out. */
export function onShiftLink(follow: (link: string) => void): () => void {
  const listening = answerOf(() => WorkShift.addListener('shiftLink', ({ link }) => link && follow(link)))
  return () => void listening.then((listener) => listener?.remove()).catch(() => {})
}

/**
 * Null when the service does not know. With `ask` the phone puts the question to its user, but not through a service that hangs: nobody
 * would see it, and while a question is open all limits stand still.
 */
export async function nativeNotificationState(ask: boolean): Promise<'granted' | 'denied' | null> {
  let answer = await answerOf(() => WorkShift.checkNotifications())
  if (answer && ask) answer = await askUser('notifications', () => WorkShift.requestNotifications()).catch(() => null)
  if (typeof answer?.display !== 'string') return null
  return answer.display === 'granted' ? 'granted' : 'denied'
}

export const openNativeNotificationSettings = (): Promise<boolean> => isDone(() => WorkShift.openNotificationSettings())

// The sign over other applications --------------------------------------------------------------------------------------------

export const getBubbleStatus = (): Promise<BubbleStatus | null> => answerOf(() => WorkShift.getBubbleStatus())
export const testBubble = (): Promise<boolean> => isDone(() => WorkShift.testBubble())
export const setBubbleEnabled = async (enabled: boolean): Promise<void> =>
  void (await answerOf(() => WorkShift.setBubbleEnabled({ enabled })))

export async function canDrawOverlays(): Promise<boolean | null> {
  const answer = await answerOf(() => WorkShift.canDrawOverlays())
  return typeof answer?.ok === 'boolean' ? answer.ok : null
}

export const openOverlaySettings = (): Promise<boolean> => isDone(() => WorkShift.openOverlaySettings())

// The report to the backend ---------------------------------------------------------------------------------------------------

export const setShiftHeartbeat = (heartbeat: Heartbeat): Promise<boolean> =>
  isDone(() => WorkShift.setHeartbeat({ ...heartbeat, attendanceMode: getAttendanceMode() }))
export const clearShiftHeartbeat = async (): Promise<void> => void (await answerOf(() => WorkShift.clearHeartbeat()))

/** For which session the service reports. */
export async function shiftHeartbeatStatus(): Promise<{ configured: boolean; sessionId: string | null } | null> {
  const status = await answerOf(() => WorkShift.heartbeatStatus())
  return typeof status?.configured === 'boolean' ? { configured: status.configured, sessionId: status.sessionId ?? null } : null
}

export async function shiftDiagnostics(): Promise<ShiftDiagnostics | null> {
  const answer = await answerOf(() => WorkShift.diagnostics())
  return answer && Array.isArray(answer.logs) ? { ...answer, logs: answer.logs } : null
}

export const logShiftEvent = async (tag: string, msg: string): Promise<void> =>
  void (await answerOf(() => WorkShift.logEvent({ tag, msg })))

// What the phone does to sleeping applications ----------------------------------------------------------------------------------

/** The window of the phone's maker, or the settings of the application; null when neither has opened. */
export async function openBackgroundSettings(): Promise<'brend_oynasi' | 'ilova_sozlamalari' | null> {
  const opened = (await answerOf(() => WorkShift.openBackgroundSettings()))?.opened
  return opened === 'brend_oynasi' || opened === 'ilova_sozlamalari' ? opened : null
}

export const batteryOptimizationIgnored = async (): Promise<boolean | null> =>
  (await answerOf(() => WorkShift.isIgnoringBatteryOptimizations()))?.value ?? null

export async function requestBatteryOptimizationExemption(): Promise<boolean> {
  if ((await batteryOptimizationIgnored()) === null) return false
  const answer = await askUser('battery', () => WorkShift.requestIgnoreBatteryOptimizations()).catch(() => null)
  return answer?.ok === true
}
