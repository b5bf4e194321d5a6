import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { type Attempt, compareWith, type Earlier, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import type { DayKey } from '#/core/days'
import { sendSaleFirst } from '#/sales/sendSaleFirst'

type Entry = Omit<Database['public']['Tables']['supplier_transactions']['Insert'], 'id' | 'pharmacy_id'>

/** A signature is heavy for a slow network. */
const WRITE_LIMIT_MS = 30_000

export type StoredEntry = Entry & {
  /** Payments can land on a later shift than the chosen day. */
  shiftDay: DayKey
  /** An attempt had arrived before: that one stands, with this distributor. */
  earlier?: Earlier
  supplierName?: string
}

/** Stores a ledger row and answers what stands there. */
export async function storeLedgerEntry(entry: Entry, { id, isRepeated }: Attempt): Promise<StoredEntry> {
  if (entry.tur === 'tolov' && entry.payment_source !== 'director' && entry.branch_id) await sendSaleFirst(entry.branch_id)
  return storeOnce(insertEntry({ ...entry, id }), () => readEntry(entry, id), isRepeated, WRITE_LIMIT_MS)
}

async function insertEntry(row: Entry & { id: string }): Promise<StoredEntry> {
  const insert = backendClient.from('supplier_transactions').insert(row).abortSignal(AbortSignal.timeout(WRITE_LIMIT_MS))
  const shiftDay = row.tur === 'tolov' ? (await insert.select('id, sana').single().throwOnError()).data.sana : row.sana
  if (row.tur !== 'tolov') await insert.throwOnError()
  return { ...row, shiftDay }
}

async function readEntry(entry: Entry, id: string): Promise<StoredEntry | null> {
  const columns =
    'suppliers(nom), is_deleted, sana, tasdiqlash_imzo, supplier_id, miqdor, sabab, branch_id, payment_source, invoice_number, ustama_foiz'
  const { data } = await backendClient.from('supplier_transactions').select(columns).eq('id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { suppliers, is_deleted, sana: shiftDay, tasdiqlash_imzo, ...typed } = data
  refuseDeleted({ is_deleted }, id)
  return { ...entry, ...typed, tasdiqlash_imzo, shiftDay, supplierName: suppliers.nom, earlier: compareWith(entry, typed) }
}
