import type { PluginListenerHandle } from '@capacitor/core'
import type { Channel } from '@capacitor/push-notifications'
import { buildSettings } from '#/core/backend/buildSettings'
import { backendClient } from '#/core/backend/client'
import { parseUrl } from '#/core/backend/parseUrl'
import { logFailure, messageOf, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { toSafeInternalLink } from '#/core/inAppLink'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { toast } from '#/core/ui/toast'
import { askUser, wasAsked } from './askUser'
import { isAndroidApp } from './platform'
import { openDeepLink, type PushPayload, readPayload } from './push/deepLinks'
import { getFallbackPushToken, PushDiagnostics } from './push/pushPlugin'
import { forgetRegistration, isStored, registration, runDiagStage, STORED, setPushStatus, within } from './push/pushState'

export { getPushDiagnosticsState, getPushStatus, onPushStatus, type PushStatusMessage } from './push/pushState'

const TOKEN_KEY = 'push_device_token'
const LAST_ACTION_KEY = 'push_last_action'

/** A full store keeps no message from its reader. */
function remember(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch (error) {
    logFailure('push', error)
  }
}

const loadBridge = () => import('@capacitor/push-notifications')

// Channels -------------------------------------------------------------------------------------------------------------------

// A channel keeps the sound that it was made with, so another sound needs another channel.
const OLD_CHANNELS = ['daily_reports', 'messages', 'important_messages']
const CHANNELS: Pick<Channel, 'id' | 'name' | 'description' | 'sound'>[] = [
  { id: 'daily_reports_v2', name: 'Kunlik hisobotlar', description: 'Kunlik hisobot va muhim xabarlar', sound: 'volmira.wav' },
  { id: 'messages_v2', name: 'Xabarlar', description: 'Direktor xabarlari', sound: 'volmira.wav' },
  { id: 'important_messages_v2', name: 'Muhim xabarlar', description: 'Direktorning muhim xabarlari', sound: 'volmira_muhim.wav' },
]

async function createChannels(): Promise<void> {
  const { PushNotifications } = await loadBridge()
  for (const id of OLD_CHANNELS) await PushNotifications.deleteChannel({ id }).catch(() => {})
  for (const channel of CHANNELS) await PushNotifications.createChannel({ ...channel, importance: 4, visibility: 1, vibration: true })
}

// Permission -----------------------------------------------------------------------------------------------------------------

export type PushPermission = 'granted' | 'denied' | 'prompt' | 'unsupported'

export async function getPushPermissionState(): Promise<PushPermission> {
  if (!isAndroidApp()) return 'unsupported'
  try {
    const { PushNotifications } = await loadBridge()
    const { receive } = await PushNotifications.checkPermissions()
    return receive === 'granted' || receive === 'denied' ? receive : 'prompt'
  } catch {
    return 'unsupported'
  }
}

async function askForPermission(isTapped: boolean): Promise<string> {
  const { PushNotifications } = await loadBridge()
  const check = async () => (await PushNotifications.checkPermissions()).receive
  const known = await check()
  if (!known.startsWith('prompt') || (!isTapped && wasAsked('notifications'))) return known
  // Attendance asks for the same through services of its own, and the answer may be theirs.
  const { display } = await askUser('notifications', async () => ({ display: (await PushNotifications.requestPermissions()).receive }))
  return display === 'granted' ? display : check()
}

// Token ----------------------------------------------------------------------------------------------------------------------

async function getPushDeviceInfo(): Promise<{ appVersion: string; deviceName: string }> {
  const known = (text: string) => (text === 'unknown' ? '' : text)
  const { appVersion, manufacturer, model } = await getDeviceInfo()
  return { appVersion: known(appVersion), deviceName: [manufacturer, model].map(known).filter(Boolean).join(' ') }
}

let registering: Promise<boolean> = Promise.resolve(false)

/** Tells the backend that pushes for the signed-in user go to this phone. Answers whether it has taken that up. */
export function registerPushToken(token: string, source: 'event' | 'fallback'): Promise<boolean> {
  registering = storePushToken(token, source)
  return registering
}

async function storePushToken(token: string, source: 'event' | 'fallback'): Promise<boolean> {
  const own = registration()
  remember(TOKEN_KEY, token)
  own.tokenPrefix = token.slice(0, 10)
  const received = `Token olindi: ${own.tokenPrefix}…`
  setPushStatus({ ok: true, message: `${received} (${source === 'event' ? 'registration' : 'zaxira yo‘li'})` })
  try {
    const { appVersion, deviceName } = await getPushDeviceInfo()
    const device = { _token: token, _device_name: deviceName, _app_version: appVersion }
    await within(backendClient.rpc('register_device_token', device).throwOnError(), 10_000, '10 soniyada javob kelmadi')
    own.rpcResult = STORED
  } catch (error) {
    own.rpcResult = `Bazaga yozilmadi: ${messageOf(error)}`
  }
  const ok = isStored(own.rpcResult)
  // Somebody else may have signed in meanwhile.
  if (own === registration()) setPushStatus({ ok, message: `${received} → ${own.rpcResult}` })
  return ok
}

/** Whether the backend sends pushes for the signed-in user to this phone's token; null when there is none, or no answer. */
export async function findRegisteredToken(): Promise<string | null> {
  const token = localStorage.getItem(TOKEN_KEY)
  if (!token) return null
  const { data } = await backendClient.from('device_tokens').select('id').eq('token', token).eq('is_active', true).limit(1).maybeSingle()
  return data && token
}

/** For the sign-out: what concerns this user must not appear on a phone that others may use now. */
export async function deactivatePushToken(): Promise<void> {
  const token = isAndroidApp() && localStorage.getItem(TOKEN_KEY)
  if (!token) return
  // Overtaken by this, a registration that is still on its way would switch the phone on again.
  await withTimeout(registering, 2000).catch(() => {})
  await backendClient.from('device_tokens').update({ is_active: false }).eq('token', token)
}

// What the phone reports -----------------------------------------------------------------------------------------------------

const waitingForRegistration: (() => void)[] = []

/** False when the phone has not reported its token within six seconds. */
function registrationArrives(): Promise<boolean> {
  if (registration().registrationEvent) return Promise.resolve(true)
  return new Promise((resolve) => {
    waitingForRegistration.push(() => resolve(true))
    setTimeout(resolve, 6000, false)
  })
}

function onRegistration(token: string): void {
  registration().registrationEvent = true
  for (const release of waitingForRegistration.splice(0)) release()
  void registerPushToken(token, 'event')
}

function onRegistrationError(event: { error?: string; message?: string }): void {
  console.error('[push] registration error', event)
  setPushStatus({ ok: false, message: `Google xizmati token bermadi: ${event.error || event.message || JSON.stringify(event)}` })
}

const shown = new Set<string>()

function showPush({ id, title, body, data }: { id?: string; title?: string; body?: string; data?: unknown }): void {
  if (!readStoredSessionUser()) return // it was meant for whoever has signed out
  const { link, notificationId } = readPayload(data)
  const key = notificationId ?? id
  if (key) {
    if (shown.has(key)) return
    shown.add(key)
  }
  const action = link ? { label: 'Ochish', onClick: () => openDeepLink(link, notificationId) } : undefined
  toast({ title: title || 'Volmira', description: body, duration: 8000, action })
}

export type PushActionRecord = { source: string; data: PushPayload; opened: string; at: string }

export function recordPushAction(source: string, data: PushPayload, opened: string | null): void {
  const record: PushActionRecord = { source, data, opened: opened ?? '', at: new Date().toISOString() }
  remember(LAST_ACTION_KEY, JSON.stringify(record))
}

export function getLastPushAction(): PushActionRecord | null {
  try {
    return JSON.parse(localStorage.getItem(LAST_ACTION_KEY) ?? 'null')
  } catch {
    return null
  }
}

function openTapped(source: string, data: unknown): void {
  const { link, notificationId } = readPayload(data)
  recordPushAction(source, (data ?? {}) as PushPayload, link)
  if (link) openDeepLink(link, notificationId)
}

let listening: Promise<void> | undefined

/** Once a run, however often the set-up is repeated. */
export function attachPushListeners(): Promise<void> {
  listening ??= attach().catch((error) => {
    listening = undefined
    throw error
  })
  return listening
}

async function attach(): Promise<void> {
  const { PushNotifications } = await loadBridge()
  const handles: PluginListenerHandle[] = []
  try {
    handles.push(await PushNotifications.addListener('registration', ({ value }) => onRegistration(value)))
    handles.push(await PushNotifications.addListener('registrationError', onRegistrationError))
    handles.push(await PushNotifications.addListener('pushNotificationReceived', showPush))
    const tapped = 'pushNotificationActionPerformed'
    handles.push(
      await PushNotifications.addListener(tapped, ({ notification }) => {
        registration().actionEvent = true
        openTapped(tapped, notification.data)
      }),
    )
  } catch (error) {
    // The next attempt attaches all of them again.
    for (const handle of handles) void handle.remove()
    throw error
  }
  await listenToLocalNotifications().catch(() => {})
}

async function listenToLocalNotifications(): Promise<void> {
  const { LocalNotifications } = await import('@capacitor/local-notifications')
  const tapped = 'localNotificationActionPerformed'
  await LocalNotifications.addListener(tapped, ({ notification }) => openTapped(tapped, notification.extra))
}

// Set-up ---------------------------------------------------------------------------------------------------------------------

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
export function startPushFallbackTimer(): () => void {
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

// The link that started the application --------------------------------------------------------------------------------------

/** In the store of this run, which outlives a reload of the page. */
const LAUNCH_LINK_SPENT_KEY = 'push_launch_link_spent'

/** It belongs to whoever is signed in first. */
export function spendLaunchLink(): void {
  sessionStorage.setItem(LAUNCH_LINK_SPENT_KEY, '1')
}

/** Opens what the application was started for, unless the phone has reported the tap itself. */
export async function openLaunchLink(): Promise<void> {
  if (!isAndroidApp() || sessionStorage.getItem(LAUNCH_LINK_SPENT_KEY)) return
  spendLaunchLink()
  await new Promise((resolve) => setTimeout(resolve, 1500))
  if (registration().actionEvent) return
  const launch = (await PushDiagnostics.getLaunchLink().catch(() => null)) ?? {}
  const { link: ownLink, notificationId } = readPayload(launch)
  const link = ownLink ?? (await readLaunchUrl())
  if (!link || link === '/') return
  registration().launchLinkFallback = true
  recordPushAction('launchIntent', launch, link)
  openDeepLink(link, notificationId)
}

async function readLaunchUrl(): Promise<string | null> {
  const { App } = await import('@capacitor/app')
  const launch = await App.getLaunchUrl().catch(() => undefined)
  const url = parseUrl(launch?.url ?? '')
  return url && toSafeInternalLink(url.pathname + url.search)
}
