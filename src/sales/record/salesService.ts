import { backendClient } from '#/core/backend/client'
import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { type DayKey, todayYmd } from '#/core/days'
import { enqueueOfflineOperation } from '#/core/offline/outbox'
import { saleForOutbox, savePendingSaleCopy } from '#/core/offline/pendingSales'
import { isDirector } from '#/core/session/roles'
import { uuid } from '#/core/uuid'
import { normalizeSaleValues, type SaleValues, saleTotal } from '../saleFields'

export type NewSale = {
  user_id: string | null | undefined
  branch_id: string | null | undefined
  values: SaleValues
  sana?: DayKey
  /** Made anew, unless an attempt that got no answer is repeated: if it was stored after all, it is not stored again. */
  id?: string
}

export type SaleResult =
  | {
      ok: true
      id: string
      total_sales: number
      /** It waits on the device for the network. */
      offline?: true
      /** The device already held a sale of this branch and day, which stays: this one is not kept. */
      duplicate?: true
    }
  | { ok: false; error: string; id?: string; offline?: true }

export type SaleRow = ReturnType<typeof buildRow>

export const DAY_TAKEN = 'Ushbu filial va sana uchun savdo allaqachon kiritilgan'
const NETWORK_FAILURE = /fetch|network|timeout|Failed to send/i

/** Stores a branch's takings of one day. Throws only "TIMEOUT": then nobody knows whether they were stored. */
export async function createSale({ user_id, branch_id, values, sana = todayYmd(), id = uuid() }: NewSale): Promise<SaleResult> {
  if (!user_id) return { ok: false, error: 'Foydalanuvchi aniqlanmadi' }
  if (!branch_id) return { ok: false, error: 'Filial tanlanmagan (branch_id majburiy)' }
  if (saleTotal(values) <= 0) return { ok: false, error: 'Kamida bitta savdo qiymati kiritilishi kerak' }

  const row = buildRow({ id, user_id, branch_id, sana }, values)
  // Only the offline export reads the copies: neither a slow nor a full device may hold up the sale for one.
  savePendingSaleCopy(row).catch(() => undefined)

  // What the platform says at this moment: the engine's own flag may be a minute old.
  if (navigator.onLine === false) return queueSale(row)
  if (await isDayTaken(row)) return { ok: false, error: `${DAY_TAKEN}. Tahrirlash sahifasidan o'zgartiring.` }
  const { error } = await writeSale(row)
  if (!error) return { ok: true, id: row.id, total_sales: saleTotal(row) }
  // Once his session has ended the backend refuses whatever the author sends: the sale waits until he signs in again.
  const isNoVerdict = NETWORK_FAILURE.test(error.message) || readStoredSessionUser()?.id !== user_id
  if (isNoVerdict) return queueSale(row)
  return { ok: false, offline: true, id: row.id, error: describeRefusal(error.message) }
}

/** Only the director chooses the branch of a sale; everybody else enters it for his own. */
export function saleBranchScope(role: string | null | undefined, ownBranchId?: string | null, chosenBranchId?: string | null) {
  const locked = !isDirector(role)
  return { branch_id: (locked ? ownBranchId : chosenBranchId) || null, locked }
}

function buildRow(key: { id: string; user_id: string; branch_id: string; sana: DayKey }, values: SaleValues) {
  const amounts = normalizeSaleValues(values)
  // The counted cash stays as it was entered when the director corrects `naxt` later.
  return { ...key, ...amounts, haqiqiy_naxt: amounts.naxt }
}

async function queueSale(row: SaleRow): Promise<SaleResult> {
  try {
    const { duplicate } = await enqueueOfflineOperation(...saleForOutbox(row))
    return { ok: true, id: row.id, total_sales: saleTotal(row), offline: true, ...(duplicate && { duplicate }) }
  } catch {
    return { ok: false, error: '' }
  }
}

export async function isSaleStored(id: string): Promise<boolean> {
  const { data } = await withTimeout(backendClient.from('sales').select('id').eq('id', id).throwOnError())
  return data.length > 0
}

/** Spares the user a refused write. The backend's own rule decides, so a check that fails in any way is no obstacle. */
async function isDayTaken({ id, branch_id, sana }: SaleRow): Promise<boolean> {
  try {
    const sales = backendClient.from('sales').select('*', { count: 'exact', head: true })
    const { count } = await withTimeout(sales.eq('branch_id', branch_id).eq('sana', sana).eq('is_deleted', false).neq('id', id))
    console.debug('[salesService.createSale] duplicate check', { branch_id, transaction_date: sana, count })
    return (count ?? 0) > 0
  } catch {
    return false
  }
}

async function writeSale(row: SaleRow) {
  try {
    return await withTimeout(backendClient.from('sales').upsert(row, { onConflict: 'id', ignoreDuplicates: true }))
  } catch (error) {
    throw error instanceof TimeoutError ? new Error('TIMEOUT') : error
  }
}

function describeRefusal(message: string): string {
  if (message.includes('idx_sales_branch_day')) return DAY_TAKEN
  if (message.includes('manfiy')) return "Savdo qiymatlari manfiy bo'lishi mumkin emas"
  return message || "Ma'lumot saqlanmadi (offline saqlanadi)"
}
