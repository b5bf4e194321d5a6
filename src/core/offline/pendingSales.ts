import type { Database } from '#/core/backend/database'
import { logFailure } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore } from '#/core/deviceStore'
import { runInStore } from '#/core/localDatabase'
import { type EntryOptions, enqueueOutboxRecord, isOf, listWaitingRecords } from './outbox'

type Insert<Table extends keyof Database['public']['Tables']> = Database['public']['Tables'][Table]['Insert']

/** A sale's row as it was built on this device. */
export type SaleRow = Insert<'sales'> & { id: string }
type PendingSaleCopy = SaleRow & { synced: boolean; created_at: string }

const MIGRATED_KEY = 'qx:offline-queue-migrated:v1'

/** What customers got back that day, entered with the sale. */
export type SaleReturn = Insert<'customer_returns'> & { id: string; created_by: string }

export type SalePayload = {
  mode: 'insert'
  table: 'sales'
  row: SaleRow
  customerReturn?: SaleReturn
  /** The backend has the sale, and only the return is left. */
  isSaleStored?: boolean
}

type SaleForOutbox = readonly ['CREATE_SALE', SalePayload, EntryOptions & { id: string }]

const dayKeyOf = ({ branch_id, sana }: Pick<SaleRow, 'branch_id' | 'sana'>) => `sale:${branch_id}:${sana}`

/**
 * What the outbox is given to keep a sale. Its key allows a branch one sale a day, whichever way it came there; `corrects` is the waiting one
 * that it replaces.
 */
export function saleForOutbox(row: SaleRow, customerReturn?: SaleReturn, corrects?: string): SaleForOutbox {
  const { id, user_id: userId, branch_id: branchId } = row
  const payload: SalePayload = { mode: 'insert', table: 'sales', row, ...(customerReturn && { customerReturn }) }
  return ['CREATE_SALE', payload, { id, entityId: id, userId, branchId, dedupeKey: dayKeyOf(row), ...(corrects && { corrects }) }]
}

/** The sale of that branch and day that its author may still correct on this device, as nobody is known to have it. */
export async function findCorrectableSale(day: Pick<SaleRow, 'branch_id' | 'sana'>): Promise<SalePayload | undefined> {
  const waiting = (await listWaitingRecords('CREATE_SALE')).find(({ dedupe_key }) => dedupe_key === dayKeyOf(day))
  const sale = waiting?.payload as SalePayload | undefined
  return sale?.isSaleStored ? undefined : sale
}

/** Kept beside the outbox, so that sales can be exported without a network. */
export async function savePendingSaleCopy(row: SaleRow): Promise<void> {
  const copy: PendingSaleCopy = { ...row, synced: false, created_at: new Date().toISOString() }
  await runInStore('pending_sales', 'readwrite', (store) => store.put(copy))
}

/** For a sale that was refused, or not even kept: no export may count it. */
export async function forgetSaleCopy(id: string): Promise<void> {
  await runInStore('pending_sales', 'readwrite', (store) => store.delete(id)).catch((error) => logFailure('forgetSaleCopy', error))
}

/** Those of the signed-in user, of each branch and day the newest. */
export async function listPendingSaleCopies(): Promise<PendingSaleCopy[]> {
  const copies = await listAllCopies()
  const account = readStoredSessionUser()?.id
  const own = copies.filter((copy) => isOf(account, copy)).sort((a, b) => a.created_at.localeCompare(b.created_at))
  return [...new Map(own.map((copy) => [`${copy.branch_id} ${copy.sana}`, copy])).values()]
}

const listAllCopies = (): Promise<PendingSaleCopy[]> => runInStore('pending_sales', 'readonly', (store) => store.getAll())

/** Early versions sent the copies themselves. What they left unsent moves into the outbox, once in the life of the installation. */
export async function migrateLegacyPendingSales(): Promise<void> {
  try {
    if (deviceStore.get(MIGRATED_KEY) === '1') return
    const copies = await listAllCopies()
    for (const copy of copies) if (copy.synced !== true) await moveToOutbox(copy)
    await deleteSyncedCopies()
    deviceStore.set(MIGRATED_KEY, '1')
  } catch (error) {
    console.warn('[offline] legacy queue migration skipped', error)
  }
}

async function moveToOutbox(copy: PendingSaleCopy): Promise<void> {
  const { synced: _synced, created_at: _createdAt, ...row } = copy
  await enqueueOutboxRecord(...saleForOutbox(row))
  await runInStore('pending_sales', 'readwrite', (store) => store.put({ ...copy, synced: true }))
}

async function deleteSyncedCopies(): Promise<void> {
  await runInStore('pending_sales', 'readwrite', async (store) => {
    const copies: PendingSaleCopy[] = await store.getAll()
    await Promise.all(copies.filter((copy) => copy.synced === true).map((copy) => store.delete(copy.id)))
  })
}
