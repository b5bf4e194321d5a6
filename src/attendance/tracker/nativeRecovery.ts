import { isLocalSession } from '../capture/queueStore'
import { logShiftEvent, shiftDiagnostics, startNativeShift } from '../workShift'
import { type NativeTrackingSession, startNativeGeofence } from './nativeGeofence'
import { getTrackerStatus } from './trackerStatus'

export type ActiveSession = NativeTrackingSession & { startedAt: number; branchName?: string }

let active: ActiveSession | null = null

/** The session that is being followed now, for the button that restarts the phone's service. */
export const getActiveTrackingSession = (): ActiveSession | null => active
export const setActiveTrackingSession = (session: ActiveSession | null): void => {
  active = session
}

let isRunning = false

/** Phones end sleeping services: brings back what should follow the open session. The service's journal tells of it. */
export async function recoverNativeTracking(session: ActiveSession, manual = false): Promise<'skipped' | 'ok' | 'restarted' | 'token'> {
  if (isRunning || isLocalSession(session.sessionId)) return 'skipped'
  isRunning = true
  try {
    return await recover(session, manual)
  } finally {
    isRunning = false
  }
}

async function recover({ startedAt, branchName, ...session }: ActiveSession, manual: boolean) {
  const state = await shiftDiagnostics()
  if (!state) return 'skipped'
  const note = (text: string) => logShiftEvent('recover', text)
  const isDown = !state.running || !state.shiftOpen
  if (isDown) {
    await startNativeShift(startedAt, branchName ? `Filial: ${branchName}` : 'Ishdasiz', getTrackerStatus())
    await note(manual ? 'Qo‘lda qayta ishga tushirildi' : 'Ilova xizmatni qayta tikladi')
  }
  const started = await startNativeGeofence(session, state.tokenInvalid === true)
  if (state.tokenInvalid) await note(`Yangi token olindi: ${started}`)
  if (isDown) return 'restarted'
  if (state.tokenInvalid) return 'token'
  if (manual) await note('Xizmat ishlayapti — sozlamalar yangilandi')
  return 'ok'
}
