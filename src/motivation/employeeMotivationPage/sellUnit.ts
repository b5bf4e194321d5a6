/*
 * Sells one numbered unit of a campaign and, on a repeated try, finds out whether an earlier one
 * went through. `callOnce` is given a read for the trace that a sale leaves and the call that
 * makes the sale. An outcome with `sent` is answered from the stored row, any other from what the
 * call returned. Errors thrown on the way come back as `ok: false` with a text.
 */
import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'

type UnitSale = { campaignId: string; serialNo: number; userId: string }
type Sold = { ok: true; is_last: boolean; bonus?: number; medicine_name?: string }

const sellOnce = callOnce({
  // The match on `sold_by` matters: without it, a colleague's sale of the same number would pass
  // for one's own lost sale.
  traces: ({ campaignId, serialNo, userId }: UnitSale) =>
    backendClient
      .from('motivation_serials')
      .select('sold_at, motivation_sales(bonus_amount)', { count: 'exact' })
      .match({ campaign_id: campaignId, serial_no: serialNo, sold_by: userId, status: 'sold' })
      .throwOnError(),
  call: ({ campaignId, serialNo }: UnitSale, signal) =>
    backendClient
      .rpc('record_motivation_sale_by_serial', { _campaign_id: campaignId, _serial_no: serialNo })
      .abortSignal(signal)
      .throwOnError(),
})

/** A campaign can also end before everything is sold. */
async function isLastUnit(campaignId: string, soldAt: string | null): Promise<boolean> {
  const others = backendClient.from('motivation_serials').select('id').eq('campaign_id', campaignId)
  // Looks for one unit that is unsold or was sold later. If this one went at 10:00 and another at
  // 10:05, that other is found and this was not the last.
  const { data } = await withTimeout(others.or(`status.neq.sold,sold_at.gt.${soldAt}`).limit(1).throwOnError())
  return data.length === 0
}

/** Sells one unit. A number that is already sold counts as a risky attempt, so a sale whose answer got lost is looked for first. */
export async function sellUnit(entry: UnitSale, id: string): Promise<Sold | { ok: false; error: string }> {
  try {
    const outcome = await sellOnce(entry, id)
    if (outcome.sent) {
      const { motivation_sales: sale, sold_at } = outcome.row
      return { ok: true, is_last: await isLastUnit(outcome.sent.campaignId, sold_at), bonus: sale?.bonus_amount }
    }
    const result = (outcome.answer.data ?? {}) as { success?: boolean; reason?: string } & Partial<Omit<Sold, 'ok'>>
    // Only a plain `true` counts as sold. An empty answer became `{}` above and so ends here with
    // the default text, as does a refusal without a reason.
    if (result.success !== true) return { ok: false, error: result.reason || 'Sotuvga ruxsat berilmadi' }
    return { ok: true, is_last: result.is_last === true, bonus: result.bonus, medicine_name: result.medicine_name }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}
