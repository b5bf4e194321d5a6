import { backendClient } from '#/core/backend/client'
import { messageOf, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { getDeviceInfo } from '#/core/lifecycle/deviceInfo'
import { probeBackendHealth } from '#/core/offline/online'
import { isAndroidApp } from '#/device/platform'
import { isStored, registration, STORED, setPushStatus, within } from './pushState'

const TOKEN_KEY = 'push_device_token'
/** Whose messages still come to this phone although he has signed out, for lack of a network. */
const LEFT_KEY = 'push_left_by'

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
  deviceStore.set(TOKEN_KEY, token)
  own.tokenPrefix = token.slice(0, 10)
  const received = `Token olindi: ${own.tokenPrefix}…`
  setPushStatus({ ok: true, message: `${received} (${source === 'event' ? 'registration' : 'zaxira yo‘li'})` })
  try {
    const { appVersion, deviceName } = await getPushDeviceInfo()
    const device = { _token: token, _device_name: deviceName, _app_version: appVersion }
    await within(backendClient.rpc('register_device_token', device).throwOnError(), 10_000, '10 soniyada javob kelmadi')
    own.rpcResult = STORED
    deviceStore.remove(LEFT_KEY) // a phone belongs to one account alone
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
  const token = deviceStore.get(TOKEN_KEY)
  if (!token) return null
  const { data } = await backendClient.from('device_tokens').select('id').eq('token', token).eq('is_active', true).limit(1).maybeSingle()
  return data && token
}

/** For the sign-out: what concerns this user must not appear on a phone that others may use now. */
export async function deactivatePushToken(): Promise<void> {
  const token = isAndroidApp() && deviceStore.get(TOKEN_KEY)
  if (!token) return
  deviceStore.set(LEFT_KEY, JSON.stringify({ _token: token, _user_id: readStoredSessionUser()?.id }))
  // Overtaken by this, a registration that is still on its way would switch the phone on again.
  await withTimeout(registering, 2000).catch(() => {})
  const { error } = await backendClient.from('device_tokens').update({ is_active: false }).eq('token', token)
  if (!error) deviceStore.remove(LEFT_KEY)
}

/** Makes up for a sign-out without a network. His session is gone: the phone proves itself by its token. */
export async function releasePushToken(): Promise<void> {
  const left = readDeviceJson<{ _token: string; _user_id: string }>(LEFT_KEY)
  if (!left || readStoredSessionUser()?.id === left._user_id) return
  const { error } = await backendClient.rpc('release_device_token', left)
  if (!error) deviceStore.remove(LEFT_KEY)
  else await probeBackendHealth() // where the network only seems to be there, its return is noticed from now on
}
