import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, TimeoutError, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { type DayKey, todayYmd } from '#/core/days'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { dropRecord, enqueueOfflineOperation, keepWhileSending, letGo } from '#/core/offline/outbox'
import { forgetSaleCopy, type SaleReturn, type SaleRow, saleForOutbox, savePendingSaleCopy } from '#/core/offline/pendingSales'
import { isHeldUp } from '#/core/offline/syncEngine'
import { isDirector } from '#/core/session/roles'
import { uuid } from '#/core/uuid'
import { createCustomerReturn, type NewCustomerReturn, parseReturnAmount } from '../customerReturns'
import { normalizeSaleValues, type SaleValues, saleTotal } from '../saleFields'

export type NewSale = {
  user_id: string | null | undefined
  branch_id: string | null | undefined
  values: SaleValues
  sana?: DayKey
  /** Made anew, unless an attempt that got no answer is repeated: if it was stored after all, it is not stored again. */
  id?: string
  /** What customers got back that day. It goes with the sale, into the same shift. */
  customerReturn?: Pick<NewCustomerReturn, 'summa' | 'employee_id' | 'izoh'>
}

/** The sale is on the device now, whatever becomes of the page. Answers what is to be done when the backend refuses it. */
export type OnKept = () => () => void

export type SaleResult =
  | {
      ok: true
      id: string
      total_sales: number
      /** It waits on the device for the network. */
      offline?: true
      /** The device already held a sale of this branch and day, which stays: this one is not kept. */
      duplicate?: true
      /** The return was stored with it, under this day. */
      returnedOn?: DayKey
    }
  | { ok: false; error: string; id?: string; offline?: true }

export const DAY_TAKEN = 'Ushbu filial va sana uchun savdo allaqachon kiritilgan'
const NETWORK_FAILURE = /fetch|network|timeout|Failed to send/i
const TAKEN_KEY_CODE = '23505'
/** A device that takes longer to keep or delete a record is as good as a full one. */
const DEVICE_LIMIT_MS = 2000

/**
 * Stores a branch's takings of one day, and what customers got back. Both are kept on the device before anything is sent, and stay
 * there until the backend has them or refuses the sale. Throws only "TIMEOUT": then nobody knows yet whether they were stored.
 */
export async function createSale(sale: NewSale, onKept: OnKept = () => () => {}): Promise<SaleResult> {
  const { user_id, branch_id, values, sana = todayYmd(), id = uuid() } = sale
  if (!user_id) return { ok: false, error: 'Foydalanuvchi aniqlanmadi' }
  if (!branch_id) return { ok: false, error: 'Filial tanlanmagan (branch_id majburiy)' }
  if (saleTotal(values) <= 0) return { ok: false, error: 'Kamida bitta savdo qiymati kiritilishi kerak' }

  const row = buildRow({ id, user_id, branch_id, sana }, values)
  const record = saleForOutbox(row, buildReturn(row, sale.customerReturn))
  // Only the offline export reads the copies: neither a slow nor a full device may hold up the sale for one.
  savePendingSaleCopy(row).catch(() => undefined)

  // What the platform says at this moment: the engine's own flag may be a minute old.
  if (navigator.onLine === false) return queueSale(record)
  const kept = await withTimeout(keepWhileSending(...record), DEVICE_LIMIT_MS).catch(() => undefined)
  try {
    if (kept?.duplicate) return withoutCopy(id, { ok: true, id, total_sales: saleTotal(row), offline: true, duplicate: true })
    const takeBack = kept && onKept()
    const result = await sendSale(record, kept !== undefined)
    if (!result.ok) takeBack?.()
    // Should it stay, the backend knows the sale by its id.
    if (!result.ok || !result.offline) await withTimeout(dropRecord(id), DEVICE_LIMIT_MS).catch((error) => logFailure('createSale', error))
    return result
  } finally {
    letGo(id)
  }
}

/** The sale is not kept: an export without a network must not count it. */
function withoutCopy(id: string, result: SaleResult): SaleResult {
  void forgetSaleCopy(id)
  return result
}

type SaleRecord = ReturnType<typeof saleForOutbox>

async function sendSale(record: SaleRecord, isKept: boolean): Promise<SaleResult> {
  const [kind, payload, options] = record
  const { row, customerReturn } = payload
  // The sale closes the shift, and an expense that arrives after it would be booked into the next one.
  if (isKept && (await withTimeout(isHeldUp(row.id), DEVICE_LIMIT_MS).catch(() => false))) return queueSale(record, isKept)
  if (await isDayTaken(row)) return withoutCopy(row.id, { ok: false, error: `${DAY_TAKEN}. Tahrirlash sahifasidan o'zgartiring.` })
  const { isStored, refusal } = await writeSale(row)
  if (refusal) return withoutCopy(row.id, { ok: false, offline: true, id: row.id, error: refusal })
  if (!isStored) return queueSale([kind, payload, { ...options, mayBeStored: true }], isKept)

  const saved = { ok: true, id: row.id, total_sales: saleTotal(row) } as const
  if (!customerReturn) return saved
  try {
    const stored = await withTimeout(createCustomerReturn({ ...customerReturn, sale_id: row.id }))
    return { ...saved, returnedOn: stored?.sana }
  } catch (error) {
    // The outbox tries again, and tells the author if the backend refuses the return.
    const waiting = await queueSale([kind, { ...payload, isSaleStored: true }, options], isKept)
    if (waiting.ok) return waiting
    return { ok: false, error: `Savdo saqlandi, lekin qaytarish yozilmadi: ${toFriendlyError(error)}` }
  }
}

/** Only the director chooses the branch of a sale; everybody else enters it for his own. */
export function saleBranchScope(role: string | null | undefined, ownBranchId?: string | null, chosenBranchId?: string | null) {
  const locked = !isDirector(role)
  return { branch_id: (locked ? ownBranchId : chosenBranchId) || null, locked }
}

function buildRow(key: { id: string; user_id: string; branch_id: string; sana: DayKey }, values: SaleValues): SaleRow {
  const amounts = normalizeSaleValues(values)
  // The counted cash stays as it was entered when the director corrects `naxt` later.
  return { ...key, ...amounts, haqiqiy_naxt: amounts.naxt }
}

/** Whoever repeats the sale repeats the return: its id follows from that of the sale, of which it differs in the last digit. */
function buildReturn({ id, branch_id, sana, user_id }: SaleRow, entered: NewSale['customerReturn']): SaleReturn | undefined {
  const summa = parseReturnAmount(entered?.summa)
  if (!entered || summa === 0) return undefined
  const lastDigit = (Number.parseInt(id.slice(-1), 16) + 1) % 16
  return {
    id: id.slice(0, -1) + lastDigit.toString(16),
    branch_id,
    sana,
    summa,
    employee_id: entered.employee_id || null,
    izoh: entered.izoh?.trim() || null,
    created_by: user_id,
  }
}

/** `isKept`: the record is on the device already, and waits there even if it cannot be changed any more. */
async function queueSale(record: SaleRecord, isKept = false): Promise<SaleResult> {
  const [, { row }] = record
  const waiting = { ok: true, id: row.id, total_sales: saleTotal(row), offline: true } as const
  letGo(row.id)
  try {
    const { duplicate } = await enqueueOfflineOperation(...record)
    return duplicate ? withoutCopy(row.id, { ...waiting, duplicate }) : waiting
  } catch {
    return isKept ? waiting : { ok: false, error: '' }
  }
}

/** What a taken key leaves open: the sale itself may have arrived before, or somebody else's has its day. */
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

/** Neither stored nor refused: nobody has judged the sale, and it can wait. */
async function writeSale(row: SaleRow): Promise<{ isStored?: boolean; refusal?: string }> {
  const { error, status } = await upsertSale(row)
  if (!error) return { isStored: true }
  const isNoVerdict = NETWORK_FAILURE.test(error.message) || isPassingFault({ ...error, status })
  // Once his session has ended the backend refuses whatever the author sends: the sale waits until he signs in again.
  if (isNoVerdict || readStoredSessionUser()?.id !== row.user_id) return {}
  if (error.code !== TAKEN_KEY_CODE) return { refusal: describeRefusal(error.message) }
  const isStored = await isSaleStored(row.id).catch(() => undefined)
  return { isStored, refusal: isStored === false ? DAY_TAKEN : undefined }
}

async function upsertSale(row: SaleRow) {
  try {
    return await withTimeout(backendClient.from('sales').upsert(row, { onConflict: 'id', ignoreDuplicates: true }))
  } catch (error) {
    throw error instanceof TimeoutError ? new Error('TIMEOUT') : error
  }
}

function describeRefusal(message: string): string {
  if (message.includes('manfiy')) return "Savdo qiymatlari manfiy bo'lishi mumkin emas"
  return message || "Ma'lumot saqlanmadi (offline saqlanadi)"
}
