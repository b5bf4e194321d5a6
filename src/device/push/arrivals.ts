import type { PluginListenerHandle } from '@capacitor/core'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { toast } from '#/core/ui/toast'
import { openDeepLink, type PushPayload, readPayload } from './deepLinks'
import { recordPushAction } from './lastAction'
import { loadBridge } from './pushPlugin'
import { registration, setPushStatus } from './pushState'
import { registerPushToken } from './token'

// What the phone reports: its token, a push that has come, a tap on one.

const waitingForRegistration: (() => void)[] = []

/** False when the phone has not reported its token within six seconds. */
export function registrationArrives(): Promise<boolean> {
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
