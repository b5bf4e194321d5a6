import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { bookOnce, type Earlier } from '#/core/backend/storeOnce'

type Refusal = { ok: false; error: string }
const failure = (error: unknown): Refusal => ({ ok: false, error: toFriendlyError(error, 'Xatolik') })

export type SaleReturn = {
  saleId: string
  quantity: number
  reason: string
}

/** With `earlier`, another attempt had arrived: that one stands. */
type SaleReturnResult = { ok: true; earlier?: undefined } | { ok: true; stored: { quantity: number }; earlier: Earlier } | Refusal

/** Takes back some units of a sale, and their bonus from the seller. */
export async function returnSoldUnits(entry: SaleReturn, id: string, isRepeated: boolean): Promise<SaleReturnResult> {
  const request = { _sale_id: entry.saleId, _quantity: entry.quantity, _reason: entry.reason || null, p_client_event_id: id }
  try {
    const call = backendClient.rpc('record_motivation_return', request).throwOnError()
    const booked = await bookOnce(entry, call, () => findReturn(id), isRepeated)
    return booked.earlier ? { ok: true, ...booked } : { ok: true }
  } catch (error) {
    return failure(error)
  }
}

async function findReturn(id: string) {
  const returns = backendClient.from('motivation_returns').select('quantity:returned_quantity')
  return (await returns.eq('id', id).maybeSingle().throwOnError()).data
}

type UnitReturn = { campaignId: string; serialNo: number; reason: string; userId: string }

const takeBackOnce = callOnce({
  // A unit that was sold again since can come back again.
  traces: ({ campaignId, serialNo, userId }: UnitReturn) =>
    backendClient
      .from('motivation_serial_events')
      .select('created_at, motivation_serials!inner(status)', { count: 'exact' })
      .match({ event_type: 'returned', actor_id: userId })
      .eq('motivation_serials.campaign_id', campaignId)
      .eq('motivation_serials.serial_no', serialNo)
      .eq('motivation_serials.status', 'available')
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: ({ campaignId, serialNo, reason }: UnitReturn, signal) =>
    backendClient
      .rpc('record_motivation_return_by_serial', { _campaign_id: campaignId, _serial_no: serialNo, _reason: reason || null })
      .abortSignal(signal)
      .throwOnError(),
})

/** Takes back one unit by its number. `bonus` is what its seller loses. */
export async function returnUnit(entry: UnitReturn, id: string): Promise<{ ok: true; bonus: number } | Refusal> {
  try {
    const outcome = await takeBackOnce(entry, id)
    if (outcome.sent) return { ok: true, bonus: await findReturnedBonus(entry.campaignId, outcome.row.created_at) }
    const result = (outcome.answer.data ?? {}) as { success?: boolean; reason?: string; bonus_reverted?: number }
    if (result.success !== true) return { ok: false, error: result.reason || "Ushbu motiv raqamini qaytarib bo'lmaydi" }
    return { ok: true, bonus: result.bonus_reverted ?? 0 }
  } catch (error) {
    return failure(error)
  }
}

/** The return and the event of its unit are of the same moment. */
async function findReturnedBonus(campaignId: string, moment: string): Promise<number> {
  const returns = backendClient.from('motivation_returns').select('returned_bonus').match({ campaign_id: campaignId, created_at: moment })
  return (await returns.limit(1).maybeSingle().throwOnError()).data?.returned_bonus ?? 0
}
