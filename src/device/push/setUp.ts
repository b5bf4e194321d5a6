import { buildSettings } from '#/core/backend/buildSettings'
import { messageOf } from '#/core/backend/requests'
import { isAndroidApp } from '#/device/platform'
import { attachPushListeners, registrationArrives } from './arrivals'
import { createChannels } from './channels'
import { askForPermission } from './permission'
import { getFallbackPushToken, loadBridge } from './pushPlugin'
import { forgetRegistration, isStored, registration, runDiagStage, setPushStatus, within } from './pushState'
import { findRegisteredToken, registerPushToken } from './token'

async function register(): Promise<void> {
  // There the bridge would end the application instead of failing.
  if (!buildSettings.hasPush) throw new Error('Bu APK google-services.json faylisiz yig‘ilgan')
  const { PushNotifications } = await loadBridge()
  await PushNotifications.register()
}

/** Registers this phone for pushes. Never fails: what went wrong stands in the status and in the diagnostics. */
export async function setupPushNotifications(isTapped = true): Promise<void> {
  if (!isAndroidApp()) return
  const own = registration()
  own.hung = []
  await runDiagStage(1, 'Tinglovchilarni ulash', attachPushListeners)
  await runDiagStage(2, 'Kanal yaratish', createChannels)
  const permission = await runDiagStage(3, 'Ruxsatni tekshirish', () => askForPermission(isTapped), 30_000)
  if (own !== registration()) return // the next user has a set-up of his own
  if (permission && permission !== 'granted') {
    setPushStatus({ ok: false, message: `Bildirishnomaga ruxsat berilmagan (${permission})` })
    return
  }

  const arrival = registrationArrives()
  await runDiagStage(4, 'register() chaqiruvi', register)
  const hasArrived = await runDiagStage(5, '‘registration’ hodisasi', () => arrival, 7000)
  if (own !== registration()) return
  if (hasArrived) {
    own.reachedStage = Math.max(own.reachedStage, 6)
    return
  }
  own.fallbackUsed = true
  await runDiagStage(6, 'Zaxira token + RPC', registerByFallback, 15_000)
  if (own.hung.length > 0 && own === registration()) setPushStatus({ ok: false, message: `OSILDI: ${own.hung.join(', ')}` })
}

async function registerByFallback(): Promise<void> {
  const own = registration()
  own.rpcResult = '' // an earlier success says nothing about this attempt
  try {
    const token = await getFallbackPushToken()
    if (!(await registerPushToken(token, 'fallback'))) throw new Error(own.rpcResult || 'RPC xato')
  } catch (error) {
    own.rpcResult ||= `Zaxira yo‘li token olmadi: ${messageOf(error)}`
    setPushStatus({ ok: false, message: own.rpcResult })
    throw error
  }
}

/** Some phones hang in the set-up itself, so the token also goes a way that does not depend on it. Returns the way out. */
function startPushFallbackTimer(): () => void {
  if (!isAndroidApp()) return () => {}
  const timer = setTimeout(() => void registerIndependently(), 6000)
  return () => clearTimeout(timer)
}

async function registerIndependently(): Promise<void> {
  const own = registration()
  if (isStored(own.rpcResult)) return
  if (await findRegisteredToken().catch(() => null)) return
  own.independentFallback = true
  try {
    await registerPushToken(await within(getFallbackPushToken(), 12_000, 'getToken 12s javob bermadi'), 'fallback')
  } catch (error) {
    own.rpcResult = `Mustaqil zaxira token olmadi: ${messageOf(error)}`
    setPushStatus({ ok: false, message: own.rpcResult })
  }
}

/** For each sign-in. Returns the way out. */
export function startPush(): () => void {
  forgetRegistration()
  const stopTimer = startPushFallbackTimer()
  void setupPushNotifications(false)
  return stopTimer
}
