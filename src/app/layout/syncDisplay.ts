import type { SyncStatus } from '#/core/offline/syncStatus'

type SyncDisplay = {
  state: 'offline' | 'syncing' | 'waiting' | 'synced'
  text: string
  /** The text, and how many records somebody has to look at. */
  details: string
}

/** What the sync icon says: the first thing that is true of the device's records. */
export function describeSync({ state: sync, pending, conflicts }: Pick<SyncStatus, 'state' | 'pending' | 'conflicts'>): SyncDisplay {
  const state = sync !== 'online' ? sync : pending + conflicts > 0 ? 'waiting' : 'synced'
  const refused = conflicts > 0 ? `${conflicts} ta ko‘rib chiqish kerak` : ''
  const text = syncText(state, pending)
  return { state, text: text || refused, details: [text, refused].filter(Boolean).join(' • ') }
}

function syncText(state: SyncDisplay['state'], pending: number): string {
  switch (state) {
    case 'offline':
      return pending > 0 ? `Internet yo‘q — ${pending} ta yozuv qurilmada saqlandi` : "Internet yo‘q — saqlangan ma'lumot"
    case 'syncing':
      return pending > 0 ? `Sinxronlanmoqda — ${pending} ta qoldi` : 'Sinxronlanmoqda'
    case 'waiting':
      return pending > 0 ? `${pending} ta yozuv navbatda` : ''
    case 'synced':
      return "Barcha ma'lumotlar saqlandi"
  }
}
