import type { SyncStatus } from '#/core/offline/syncStatus'

type SyncDisplay = {
  state: 'offline' | 'syncing' | 'waiting' | 'synced'
  text: string
  /** The text, and how many records somebody has to look at. */
  details: string
}

/** What the sync icon says: the first thing that is true of the device's records. */
export function describeSync(status: Pick<SyncStatus, 'state' | 'pending' | 'conflicts'>): SyncDisplay {
  const state = status.state === 'online' ? (status.pending > 0 ? 'waiting' : 'synced') : status.state
  const text = syncText(state, status.pending)
  const details = status.conflicts > 0 ? `${text} • ${status.conflicts} ta ko‘rib chiqish kerak` : text
  return { state, text, details }
}

function syncText(state: SyncDisplay['state'], pending: number): string {
  switch (state) {
    case 'offline':
      return pending > 0 ? `Internet yo‘q — ${pending} ta yozuv qurilmada saqlandi` : "Internet yo‘q — saqlangan ma'lumot"
    case 'syncing':
      return pending > 0 ? `Sinxronlanmoqda — ${pending} ta qoldi` : 'Sinxronlanmoqda'
    case 'waiting':
      return `${pending} ta yozuv navbatda`
    case 'synced':
      return "Barcha ma'lumotlar saqlandi"
  }
}
