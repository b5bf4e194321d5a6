import { queryOptions, replaceEqualDeep } from '@tanstack/react-query'
import { softDeleteWithReason, writeAudit } from '#/core/auditActions'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { toFriendlyError } from '#/core/backend/errors'
import { messageOf, withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { sendNotices } from '#/core/notices'
import { queryKeys } from '#/core/query/queryKeys'
import { DAY_TAKEN } from '../record/salesService'
import { normalizeSaleValues, REGISTER_COLUMNS, type SaleValues } from '../saleFields'

type SaleRow = Database['public']['Tables']['sales']['Row']
export type DaySale = Omit<SaleRow, 'pharmacy_id' | 'client_event_id' | 'is_deleted' | 'created_at'>

const TAKEN_KEY_CODE = '23505'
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

export type Correction = { values: SaleValues; branchId: string; day: DayKey; reason: string }
type Result = { ok: true } | { ok: false; error: string }

const valuesOf = ({ branch_id, sana, ...sale }: SaleValues & Pick<DaySale, 'branch_id' | 'sana'>) => ({
  ...normalizeSaleValues(sale),
  branch_id,
  sana,
})

/** The counted cash and the author stay as they were. The journal gets both versions, and the author is told. */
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
    const isDayTaken = (error as { code?: string }).code === TAKEN_KEY_CODE
    return { ok: false, error: isDayTaken ? DAY_TAKEN : toFriendlyError(error) }
  }
  const details = { reason: reason.trim() || 'Direktor tahrirladi', old_values: seen, new_values: corrected }
  await Promise.all([
    writeAudit({ action: 'EDIT_REASON', table_name: 'sales', record_id: sale.id, details }),
    sendNotices([sale.user_id], {
      title: '✏️ Savdo tahrirlandi',
      message: `${sale.sana} sanasidagi savdo direktor tomonidan o'zgartirildi.`,
      type: 'info',
      link: '/sales',
    }),
  ])
  return { ok: true }
}

export async function deleteSale({ id, user_id, sana }: DaySale, reason: string, isRepeated: boolean): Promise<Result> {
  try {
    await withTimeout(softDeleteWithReason('sales', id, reason))
  } catch (error) {
    // An earlier attempt may have arrived without its answer.
    const isDone = isRepeated && messageOf(error) === RECORD_GONE
    if (!isDone) return { ok: false, error: toFriendlyError(error, "O'chirib bo'lmadi") }
  }
  await sendNotices([user_id], {
    title: "🗑️ Savdo o'chirildi",
    message: `${sana} sanasidagi savdo direktor tomonidan o'chirildi. Sabab: ${reason}`,
    type: 'warning',
    link: '/sales',
  })
  return { ok: true }
}
