import { backendClient } from '#/core/backend/client'
import { deviceStore } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'
import { directorIds, sendNotices } from '#/core/notices'
import { orNoAnswer } from '../nativeTimeout'

export type GeofenceAlert = { user_id: string; branch_id: string; distance: number | null; kind: 'pending_exit' | 'auto_checkout' }

const SILENCE_MS = 15 * 60_000

/** Tells the directors and the branch's managers that somebody has left, or was checked out. Never fails. */
export async function notifyGeofenceAlert({ user_id, branch_id, distance, kind }: GeofenceAlert): Promise<void> {
  // On the device, as two open pages may follow the same person.
  const key = `geofence_alert_${kind}_${user_id}`
  if (!navigator.onLine || !hasPassed(SILENCE_MS, Number(deviceStore.get(key)))) return
  deviceStore.set(key, String(Date.now()))

  const profiles = () => backendClient.from('profiles')
  const [employee, directors, managers] = await Promise.all([
    orNoAnswer(profiles().select('ism').eq('user_id', user_id).maybeSingle()),
    directorIds(),
    orNoAnswer(profiles().select('user_id').eq('branch_id', branch_id).eq('role', 'menejer')),
  ])
  const recipients = [...directors, ...(managers?.data ?? []).map((manager) => manager.user_id)]
  const name = employee?.data?.ism || 'Xodim'
  const away = distance === null ? '' : ` (~${Math.round(distance)}m)`
  await sendNotices(recipients, {
    link: '/employee-map',
    ...(kind === 'auto_checkout'
      ? {
          type: 'warning',
          title: '🚨 Avto chiqish',
          message: `${name} 3 daqiqadan ortiq vaqt hudud tashqarisida bo'lganligi sababli avto chiqish qayd etildi${away}.`,
        }
      : {
          type: 'info',
          title: '⚠️ Hudud tashqarida',
          message: `${name} ish hududidan chiqdi${away}. Agar 3 daqiqa ichida qaytmasa, avto chiqish bo'ladi.`,
        }),
  })
}
