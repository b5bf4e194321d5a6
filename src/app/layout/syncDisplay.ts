import type { SyncStatus } from '#/core/offline/syncStatus'

export type SyncDisplay = { state: 'offline' | 'syncing' | 'waiting' | 'synced'; text: string }

/** What the sync icon says: the first thing that is true of the device's records. */
export function describeSync({ state, pending }: Pick<SyncStatus, 'state' | 'pending'>): SyncDisplay {
  if (state === 'offline')
    return { state, text: pending > 0 ? `Internet yo‘q — ${pending} ta yozuv qurilmada saqlandi` : "Internet yo‘q — saqlangan ma'lumot" }
  if (state === 'syncing') return { state, text: pending > 0 ? `Sinxronlanmoqda — ${pending} ta qoldi` : 'Sinxronlanmoqda' }
  if (pending > 0) return { state: 'waiting', text: `${pending} ta yozuv navbatda` }
  return { state: 'synced', text: "Barcha ma'lumotlar saqlandi" }
}
