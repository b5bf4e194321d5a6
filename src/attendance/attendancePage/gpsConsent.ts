import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { deviceStore } from '#/core/deviceStore'

/** Of the words that people agree to. */
const VERSION = 1
const keyOf = (userId: string) => `gps_consent_v${VERSION}_${userId}`

/** Whether this person has agreed that his position is used, on this device or on another one. */
export async function hasGpsConsent(userId: string): Promise<boolean> {
  if (deviceStore.get(keyOf(userId))) return true
  if (!navigator.onLine) return false
  const query = backendClient.from('attendance_gps_consents').select('id').match({ user_id: userId, version: VERSION }).maybeSingle()
  const { data } = await withTimeout(query).catch(() => ({ data: null }))
  if (data) deviceStore.set(keyOf(userId), '1')
  return data !== null
}

/** Throws when the backend has not confirmed it. */
export async function saveGpsConsent(userId: string): Promise<void> {
  const consent = { user_id: userId, version: VERSION }
  const options = { onConflict: 'user_id,version', ignoreDuplicates: true }
  await withTimeout(backendClient.from('attendance_gps_consents').upsert(consent, options).throwOnError())
  deviceStore.set(keyOf(userId), '1')
}
