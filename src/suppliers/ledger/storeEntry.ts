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
 * Inserts a record. An earlier attempt may have arrived although its answer got lost, and the next one is refused for that very reason:
 * after a repeated attempt the record itself has the last word. While `find` gets no answer the refusal means nothing, so that is the failure.
 */
export async function storeOnce<Answer, Found>(
  insert: PromiseLike<Answer>,
  find: () => PromiseLike<Found | null>,
  isRepeated: boolean,
  limitMs?: number,
): Promise<Answer | Found> {
  try {
    return await withTimeout(insert, limitMs)
  } catch (error) {
    const found = isRepeated && (await withTimeout(find()))
    if (found) return found
    throw error
  }
}

/** Stores a ledger row and answers the day under which it stands there. */
export const storeLedgerEntry = (entry: Entry, { id, isRepeated }: Attempt): Promise<DayKey> =>
  storeOnce(insertEntry({ ...entry, id }), () => readDay(id), isRepeated, WRITE_LIMIT_MS)

async function insertEntry(row: Entry & { id: string }): Promise<DayKey> {
  const insert = backendClient.from('supplier_transactions').insert(row)
  // Only payments can land on a later shift than the chosen day.
  if (row.tur === 'tolov') return (await insert.select('id, sana').single().throwOnError()).data.sana
  await insert.throwOnError()
  return row.sana
}

async function readDay(id: string): Promise<DayKey | null> {
  const { data } = await backendClient.from('supplier_transactions').select('sana').eq('id', id).maybeSingle().throwOnError()
  return data?.sana ?? null
}
