import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { deviceStore } from '#/core/deviceStore'

/** Of the words that people agree to. */
const VERSION = 1
const keyOf = (userId: string) => `gps_consent_v${VERSION}_${userId}`
const [STORED, UNSENT] = ['1', 'unsent']

/** Whether this person has agreed that his position is used, on this device or on another one. */
export async function hasGpsConsent(userId: string): Promise<boolean> {
  if (deviceStore.get(keyOf(userId))) return true
  if (!navigator.onLine) return false
  const query = backendClient.from('attendance_gps_consents').select('id').match({ user_id: userId, version: VERSION }).maybeSingle()
  const { data } = await withTimeout(query).catch(() => ({ data: null }))
  if (data) deviceStore.set(keyOf(userId), STORED)
  return data !== null
}

/** Keeps the answer on the device, which sends it with its arrivals and departures. */
export const giveGpsConsent = (userId: string): boolean => deviceStore.set(keyOf(userId), UNSENT)

/** Throws when the backend has not confirmed it. */
export async function sendGpsConsent(userId: string): Promise<void> {
  if (deviceStore.get(keyOf(userId)) !== UNSENT) return
  const consent = { user_id: userId, version: VERSION }
  const options = { onConflict: 'user_id,version', ignoreDuplicates: true }
  await withTimeout(backendClient.from('attendance_gps_consents').upsert(consent, options).throwOnError())
  deviceStore.set(keyOf(userId), STORED)
}
