import { backendClient } from './client'
import type { Json } from './database'
import { withTimeout } from './requests'

/** A setting of the pharmacy as it was stored; null when nobody has set it. Throws when it cannot be read. */
export async function readSetting<Value>(key: string): Promise<Value | null> {
  const { data } = await backendClient.from('app_settings').select('value').eq('key', key).maybeSingle().throwOnError()
  return (data?.value ?? null) as Value | null
}

/** Throws when the backend has not confirmed it. */
export async function saveSetting(key: string, value: Json): Promise<void> {
  const row = { key, value, updated_at: new Date().toISOString() }
  await withTimeout(backendClient.from('app_settings').upsert(row, { onConflict: 'pharmacy_id,key' }).throwOnError())
}
