import { replaceEqualDeep } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { isTaken, refusal, toFriendlyError } from '#/core/backend/errors'
import { messageOf, withTimeout } from '#/core/backend/requests'
import { refuseDeleted } from '#/core/backend/storeOnce'
import { type DayKey, todayYmd } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import {
  findCorrectableSale,
  forgetSaleCopy,
  type SalePayload,
  type SaleReturn,
  type SaleRow,
  saleForOutbox,
  savePendingSaleCopy,
} from '#/core/offline/pendingSales'
import { NotAllStored, type OnKept, onDevice, sendOrKeep } from '#/core/offline/sendOrKeep'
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
  /** What customers got back that day. It goes with the sale, into the same shift. Without it the return of a waiting sale stays. */
  customerReturn?: Pick<NewCustomerReturn, 'summa' | 'employee_id' | 'izoh'>
}

export type { OnKept }

export type SaleResult =
  | {
      ok: true
      id: string
      total_sales: number
      /** It waits on the device for the network. */
      offline?: true
      /** The device already held another sale of this branch and day, which stays: this one is not kept. */
      duplicate?: true
      /** The total of the author's sale of that day which waited on the device, and whose place this one has taken. */
      corrected?: number
      /** The return was stored with it, under this day. */
      returnedOn?: DayKey
    }
  | { ok: false; error: string; id?: string; offline?: true }

/** For its author, who has entered the day before. */
export const describeCorrected = (corrected: number | undefined) => corrected && `Shu kunga avval kiritilgan ${fmtSom(corrected)} o'rniga.`

export const DAY_TAKEN = 'Ushbu filial va sana uchun savdo allaqachon kiritilgan'
export const NO_TAKINGS = 'Kamida bitta savdo qiymati kiritilishi kerak'

/**
 * Stores a branch's takings of one day, and what customers got back. While a sale waits on the device, its author may enter the day anew: the
 * new one takes its place, under an id of its own. Had the first arrived after all, the second is refused. Throws only "TIMEOUT": then the
 * device could not keep the sale, and nobody knows whether it was stored.
 */
export async function createSale(sale: NewSale, onKept: OnKept = () => () => {}): Promise<SaleResult> {
  const { user_id, branch_id, values, sana = todayYmd(), id = uuid() } = sale
  if (!user_id) return { ok: false, error: 'Foydalanuvchi aniqlanmadi' }
  if (!branch_id) return { ok: false, error: 'Filial tanlanmagan (branch_id majburiy)' }
  if (saleTotal(values) <= 0) return { ok: false, error: NO_TAKINGS }

  const row = buildRow({ id, user_id, branch_id, sana }, values)
  const waiting = await onDevice(findCorrectableSale(row))
  const before = waiting?.customerReturn
  const customerReturn = sale.customerReturn ? buildReturn(row, sale.customerReturn, before?.id) : before
  const isNew = !waiting || !isSameSale({ row, customerReturn }, waiting)
  const entry = saleForOutbox(row, customerReturn, isNew ? waiting?.row.id : undefined)
  // Only the offline export reads the copies: neither a slow nor a full device may hold up the sale for one.
  savePendingSaleCopy(row).catch(() => undefined)
  const sent = await sendOrKeep(entry, () => sendSale(entry[1]), onKept)
  if (sent.state === 'unanswered') throw new Error('TIMEOUT')
  if (sent.state === 'lost') return { ok: false, error: '' }
  if (sent.state === 'partly stored') {
    return { ok: false, error: `Savdo saqlandi, lekin qaytarish yozilmadi: ${toFriendlyError(sent.error, 'xato')}` }
  }
  const saved = { ok: true, id, total_sales: saleTotal(row) } as const
  if (sent.state === 'stored' || sent.state === 'waiting') {
    const corrected = sent.corrected && { corrected: saleTotal((sent.corrected.payload as SalePayload).row) }
    return { ...saved, ...corrected, ...(sent.state === 'stored' ? { returnedOn: sent.answer } : { offline: true }) }
  }
  // An export without a network must not count it.
  void forgetSaleCopy(id)
  if (sent.state === 'duplicate') return { ...saved, offline: true, ...(isNew && { duplicate: true }) }
  const error = describeRefusal(sent.error)
  return error.startsWith(`${DAY_TAKEN}.`) ? { ok: false, error } : { ok: false, offline: true, id, error }
}

type Entered = Pick<SalePayload, 'row' | 'customerReturn'>

/** Entered twice in the same words, it is the same sale. */
function isSameSale(one: Entered, other: Entered): boolean {
  const [entered, before] = [one, other].map(({ row, customerReturn }) => ({ row: { ...row, id: '' }, customerReturn }))
  return replaceEqualDeep(entered, before) === entered
}

/** Answers the shift day of the return that was stored with it. */
async function sendSale(payload: SalePayload): Promise<DayKey | undefined> {
  const { row, customerReturn } = payload
  if (await isDayTaken(row)) throw refusal(`${DAY_TAKEN}. Tahrirlash sahifasidan o'zgartiring.`)
  await writeSale(row)
  if (!customerReturn) return undefined
  try {
    return (await withTimeout(createCustomerReturn({ ...customerReturn, sale_id: row.id })))?.sana
  } catch (error) {
    // The outbox tries again, and tells the author if the backend refuses the return.
    throw new NotAllStored({ ...payload, isSaleStored: true } as SalePayload, error)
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

/**
 * Whoever repeats the sale repeats the return: its id follows from that of the sale, of which it differs in the last digit. That of a sale
 * which is entered anew stays, as the earlier one may have arrived.
 */
function buildReturn({ id, branch_id, sana, user_id }: SaleRow, entered: NonNullable<NewSale['customerReturn']>, earlierId?: string) {
  const summa = parseReturnAmount(entered.summa)
  if (summa === 0) return undefined
  const lastDigit = (Number.parseInt(id.slice(-1), 16) + 1) % 16
  const customerReturn: SaleReturn = {
    id: earlierId ?? id.slice(0, -1) + lastDigit.toString(16),
    branch_id,
    sana,
    summa,
    employee_id: entered.employee_id || null,
    izoh: entered.izoh?.trim() || null,
    created_by: user_id,
  }
  return customerReturn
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

async function writeSale(row: SaleRow): Promise<void> {
  const write = backendClient.from('sales').upsert(row, { onConflict: 'id', ignoreDuplicates: true }).select('id')
  const { data, error, status } = await withTimeout(write)
  if (!error) {
    if (data.length === 0) await refuseDeletedSale(row.id)
    return
  }
  if (!isTaken(error)) throw Object.assign(error, { status })
  if (!(await isSaleStored(row.id))) throw refusal(DAY_TAKEN)
}

/** An attempt whose answer got lost had arrived, and the director may have deleted it since. */
async function refuseDeletedSale(id: string): Promise<void> {
  const { data } = await withTimeout(backendClient.from('sales').select('is_deleted').eq('id', id).maybeSingle().throwOnError())
  if (data) refuseDeleted(data, id)
}

function describeRefusal(error: unknown): string {
  if (messageOf(error).includes('manfiy')) return "Savdo qiymatlari manfiy bo'lishi mumkin emas"
  return toFriendlyError(error, "Ma'lumot saqlanmadi")
}
