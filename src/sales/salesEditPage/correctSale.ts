import { queryOptions, replaceEqualDeep } from '@tanstack/react-query'
import { softDeleteWithReason, writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { messageOf, withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { COLLECTION_KEYS } from '../cashCollectionsPage/collectionQueries'
import { DAY_TAKEN } from '../record/salesService'
import { normalizeSaleValues, REGISTER_COLUMNS, type SaleValues } from '../saleFields'

type SaleRow = Database['public']['Tables']['sales']['Row']
export type DaySale = Omit<SaleRow, 'pharmacy_id' | 'client_event_id' | 'is_deleted' | 'created_at' | 'known_since'>

const RECORD_GONE = 'Yozuv topilmadi'
const RECORD_CHANGED = "Savdo hozirgina o'zgartirilgan. Oynani yopib, qaytadan oching"

/** The sales of one day, the newest first; of one branch, or of all. */
export const salesOfDayQuery = (day: DayKey, branchId?: string) =>
  queryOptions({
    queryKey: queryKeys.sales({ scope: 'day', day, branchId: branchId ?? 'all' }),
    queryFn: async (): Promise<DaySale[]> => {
      console.debug('[SalesEdit] Fetching sales for date:', day, branchId ?? 'all')
      const amounts = `${REGISTER_COLUMNS}, qora_kassa, uyga_pul, ortiqcha_summa, xarajatlar, haqiqiy_naxt, pastavshik_tolovi` as const
      const sales = backendClient
        .from('sales')
        .select(`id, user_id, branch_id, sana, ${amounts}`)
        .match({ sana: day, is_deleted: false, ...(branchId && { branch_id: branchId }) })
      const { data, error } = await sales.order('created_at', { ascending: false })
      console.debug('[SalesEdit] Result:', data?.length ?? 0, error?.message ?? 'none')
      if (error) throw error
      return data
    },
  })

export type DayOfSale = Pick<DaySale, 'branch_id' | 'sana'>

/** What the branch has handed over of the sale's day under a signature. */
export const signedForQuery = ({ branch_id, sana }: DayOfSale) =>
  queryOptions({
    queryKey: [...COLLECTION_KEYS.all, 'signed-for', branch_id, sana],
    queryFn: () => readSignedFor({ branch_id, sana }),
  })

async function readSignedFor({ branch_id, sana }: DayOfSale) {
  const parts = backendClient
    .from('cash_collection_days')
    .select('amount, cash_collections!inner(collection_no, payment_type, submitted_by, submitter_name, created_at)')
    .eq('sana', sana)
    .eq('cash_collections.branch_id', branch_id)
    .eq('cash_collections.is_legacy_close', false)
    .eq('cash_collections.is_deleted', false)
  return (await withTimeout(parts.throwOnError())).data
}

export type Correction = { values: SaleValues; branchId: string; day: DayKey; reason: string }
type Result = { ok: true } | { ok: false; error: string }

const valuesOf = ({ branch_id, sana, ...sale }: SaleValues & Pick<DaySale, 'branch_id' | 'sana'>) => ({
  ...normalizeSaleValues(sale),
  branch_id,
  sana,
})

/** The counted cash and the author stay as they were. The journal gets both versions. */
export async function correctSale(sale: DaySale, { values, branchId, day, reason }: Correction): Promise<Result> {
  const corrected = valuesOf({ ...values, branch_id: branchId, sana: day })
  const seen = valuesOf(sale)
  const live = { id: sale.id, is_deleted: false }
  try {
    // Only the sale that the director has seen: another correction of this moment is not undone unnoticed.
    const update = backendClient
      .from('sales')
      .update(corrected)
      .match({ ...live, ...seen })
    const { data: written } = await withTimeout(update.select('id').throwOnError())
    if (written.length === 0) {
      const { data } = await withTimeout(backendClient.from('sales').select('*').match(live).maybeSingle().throwOnError())
      if (!data) return { ok: false, error: RECORD_GONE }
      // An earlier attempt may have arrived without its answer.
      if (replaceEqualDeep(corrected, valuesOf(data)) !== corrected) return { ok: false, error: RECORD_CHANGED }
    }
  } catch (error) {
    return { ok: false, error: isTaken(error) ? DAY_TAKEN : toFriendlyError(error) }
  }
  const details = { reason: reason.trim() || 'Direktor tahrirladi', old_values: seen, new_values: corrected }
  await writeAudit({ action: 'EDIT_REASON', table_name: 'sales', record_id: sale.id, details })
  return { ok: true }
}

export async function deleteSale(sale: DaySale, reason: string, isRepeated: boolean): Promise<Result> {
  try {
    await withTimeout(softDeleteWithReason('sales', sale.id, reason))
  } catch (error) {
    // An earlier attempt may have arrived without its answer.
    const isDone = isRepeated && messageOf(error) === RECORD_GONE
    if (!isDone) return { ok: false, error: toFriendlyError(error, "O'chirib bo'lmadi") }
  }
  return { ok: true }
}
