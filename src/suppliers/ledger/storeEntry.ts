import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'

/** Of `useSaveOnce`. */
export type Attempt = { id: string; isRepeated: boolean }

type Entry = Omit<Database['public']['Tables']['supplier_transactions']['Insert'], 'id' | 'pharmacy_id'>

/** A signature is heavy for a slow network. */
const WRITE_LIMIT_MS = 30_000

/**
 * Stores a ledger row and answers the day under which it stands there. An earlier attempt may have arrived although its answer got
 * lost, and the next one is refused for that very reason: after a repeated attempt the row itself has the last word.
 */
export async function storeLedgerEntry(entry: Entry, { id, isRepeated }: Attempt): Promise<DayKey> {
  try {
    return await withTimeout(insertEntry({ ...entry, id }), WRITE_LIMIT_MS)
  } catch (error) {
    const stored = isRepeated && (await withTimeout(readDay(id)).catch(() => undefined))
    if (stored) return stored
    throw error
  }
}

async function insertEntry(row: Entry & { id: string }): Promise<DayKey> {
  const insert = backendClient.from('supplier_transactions').insert(row)
  // Only payments can land on a later shift than the chosen day.
  if (row.tur === 'tolov') return (await insert.select('id, sana').single().throwOnError()).data.sana
  await insert.throwOnError()
  return row.sana
}

async function readDay(id: string): Promise<DayKey | undefined> {
  const { data } = await backendClient.from('supplier_transactions').select('sana').eq('id', id).maybeSingle()
  return data?.sana
}
