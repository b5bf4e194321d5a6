import { tashkentParts } from '#/core/tashkent'
import type { BubbleStatus, ShiftDiagnostics } from '../phonePlugins'

/** To the second: these times are compared with those of the backend. */
export function formatLogTime(time?: number | null): string {
  if (!time) return '—'
  const { day, month, hour, minute, second } = tashkentParts(time)
  return `${day}.${month}, ${hour}:${minute}:${second}`
}

const yesNo = (value: boolean | undefined) => (value ? 'ha' : "yo'q")

/** For whoever helps from afar. */
export function bubbleDiagnosticsText(bubble: BubbleStatus): string {
  return [
    'Ekran ustida belgi — diagnostika',
    `Manifestda ruxsat: ${yesNo(bubble.permissionDeclared)}`,
    `canDrawOverlays: ${yesNo(bubble.canDrawOverlays)}`,
    `Smena xizmati ishlayapti: ${yesNo(bubble.serviceRunning)}`,
    `Smena ochiq: ${yesNo(bubble.shiftOpen)}`,
    `Belgi yoqilgan (sozlama): ${yesNo(bubble.bubbleEnabled !== false)}`,
    `Belgi ekranda: ${yesNo(bubble.bubbleAttached)}`,
    `Ilova oldingi planda: ${yesNo(bubble.appVisible)}`,
    `Oxirgi urinish: ${formatLogTime(bubble.lastShowAttemptAt)}`,
    `Oxirgi xato: ${bubble.lastError || '—'}`,
    `Qurilma: ${bubble.manufacturer ?? ''} ${bubble.model ?? ''} (SDK ${bubble.sdk ?? '?'})`,
  ].join('\n')
}

/** The lines that panel and journal share. */
export const shiftDetails = (state: ShiftDiagnostics): string[] => [
  `Batareya cheklovi: ${state.batteryOptimizationIgnored ? 'olib tashlangan' : 'tekshiring'} · WakeLock: ${state.wakeLockHeld ? 'ushlangan' : 'yo‘q'}`,
  `Navbat: ${state.queueSize ?? 0} · Eng eski: ${formatLogTime(state.queueOldestAt)}`,
  `GPS: ${state.gpsEnabled ? 'yoqilgan' : 'o‘chiq'} · Soxta GPS: ${state.mockDetected ? 'aniqlandi' : 'yo‘q'}`,
]

export const currentShiftLine = (state: ShiftDiagnostics): string => `Joriy smena: ${state.currentSessionId || state.sessionId || '—'}`
export const deviceLine = (state: ShiftDiagnostics): string => `Qurilma: ${state.manufacturer || '—'} ${state.model ?? ''}`
export const heartbeatLine = (state: ShiftDiagnostics): string =>
  `Oxirgi heartbeat: ${formatLogTime(state.lastHeartbeatAt)} · HTTP ${state.lastHeartbeatCode ?? '—'} ${state.lastHeartbeatResult ?? ''}`
/** The newest first. */
export const logLines = ({ logs }: ShiftDiagnostics): string[] =>
  logs.toReversed().map(({ t, tag, msg }) => `${formatLogTime(t)} [${tag}] ${msg}`)

export function shiftJournalText(state: ShiftDiagnostics): string {
  return [
    'Smena xizmati jurnali',
    deviceLine(state),
    `Xizmat ishlayapti: ${yesNo(state.running)} · Smena ochiq: ${yesNo(state.shiftOpen)}`,
    heartbeatLine(state),
    currentShiftLine(state),
    ...shiftDetails(state),
    ...(state.lastHeartbeats ?? []).map(({ at, code, source }) => `${formatLogTime(at)} HTTP ${code} · ${source}`),
    `Token yaroqsiz: ${yesNo(state.tokenInvalid)}`,
    ...logLines(state),
  ].join('\n')
}
