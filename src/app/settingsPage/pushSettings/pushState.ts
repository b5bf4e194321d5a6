import { callFunction } from '#/core/backend/callFunction'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'

type Tables = Database['public']['Tables']
export type PushDevice = Pick<Tables['device_tokens']['Row'], 'id' | 'device_name' | 'app_version' | 'is_active' | 'last_seen_at'>
export type PushState = { devices: PushDevice[]; showAmounts: boolean }

/** The user's phones, the last used first, and whether pushes tell him amounts. */
export async function loadPushState(userId: string): Promise<PushState> {
  const [devices, preferences] = await Promise.all([
    backendClient
      .from('device_tokens')
      .select('id, device_name, app_version, is_active, last_seen_at')
      .eq('user_id', userId)
      .order('last_seen_at', { ascending: false })
      .throwOnError(),
    backendClient.from('notification_preferences').select('show_amounts').eq('user_id', userId).maybeSingle().throwOnError(),
  ])
  return { devices: devices.data, showAmounts: preferences.data?.show_amounts === true }
}

export async function saveShowAmounts(user_id: string, show_amounts: boolean): Promise<void> {
  const row = { user_id, show_amounts, updated_at: new Date().toISOString() }
  await withTimeout(backendClient.from('notification_preferences').upsert(row, { onConflict: 'user_id' }).throwOnError())
}

export const sendTestPush = () => callFunction('send-push', { kind: 'test' })
