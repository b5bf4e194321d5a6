import { runInStore } from '#/core/localDatabase'

/** A value kept on the device until sign-out, such as the saved query cache. */
export type Snapshot<T> = { key: string; value: T; saved_at: number }

export async function getSnapshot<T>(key: string): Promise<Snapshot<T> | null> {
  return (await runInStore('offline_snapshots', 'readonly', (store) => store.get(key))) ?? null
}

export async function putSnapshot(key: string, value: unknown): Promise<void> {
  const snapshot: Snapshot<unknown> = { key, value, saved_at: Date.now() }
  await runInStore('offline_snapshots', 'readwrite', (store) => store.put(snapshot))
}

export async function deleteSnapshot(key: string): Promise<void> {
  await runInStore('offline_snapshots', 'readwrite', (store) => store.delete(key))
}

export async function clearSnapshots(): Promise<void> {
  await runInStore('offline_snapshots', 'readwrite', (store) => store.clear())
}
