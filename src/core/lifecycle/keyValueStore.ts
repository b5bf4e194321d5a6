import { runInStore } from '#/core/localDatabase'

/** Small values that the device's services keep. Reading and writing never fail: what cannot be read counts as missing. */
export async function nativeKvGet<T>(key: string): Promise<T | null> {
  try {
    const record = await runInStore('native_kv', 'readonly', (store) => store.get(key))
    return record?.value ?? null
  } catch {
    return null
  }
}

export async function nativeKvSet(key: string, value: unknown): Promise<void> {
  try {
    await runInStore('native_kv', 'readwrite', (store) => store.put({ key, value, updated_at: Date.now() }))
  } catch {
    // See above.
  }
}

export async function nativeKvDelete(key: string): Promise<void> {
  try {
    await runInStore('native_kv', 'readwrite', (store) => store.delete(key))
  } catch {
    // See above.
  }
}
