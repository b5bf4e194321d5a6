/*
 * Creates quick sales and books what is sold of them, in such a way that a repeated attempt can be
 * recognised. Both exported functions check the input before anything is sent, take an `id` from
 * the caller, and go through storeOnce or callOnce. Errors thrown while sending come back as a
 * Refusal, so callers look at `ok` instead of catching. A success with `earlier` describes what is
 * already stored, in `stands`.
 */
import { callOnce } from '#/core/backend/callOnce'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { compareWith, type Earlier, isChanged, storeOnce } from '#/core/backend/storeOnce'
import { addDays, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatBonus } from '../bonusFigures'

type Refusal = { ok: false; title: string; description?: string }
const failure = (error: unknown): Refusal => ({ ok: false, title: 'Xato', description: toFriendlyError(error) })

type SrogCampaignForm = { title: string; branchId: string; total: string; percent: string; days: string; note: string }
/**
 * The numbers are text because createSrogCampaign parses them on saving.
 */
export const emptySrogCampaign: SrogCampaignForm = { title: '', branchId: '', total: '', percent: '10', days: '10', note: '' }

type Creator = {
  userId: string | null
  /** Of a manager, who creates for his own branch only. */
  ownBranchId: string | null
}

/**
 * These must include every key of `entry` in createSrogCampaign, which is compared with the row
 * read back. The insert and findCampaign share the list so that both answers have the same shape.
 */
const CAMPAIGN_COLUMNS = 'title, branch_id, total_amount, bonus_pct, note'

export async function createSrogCampaign(
  { userId, ownBranchId, ...form }: Creator & SrogCampaignForm,
  id: string,
  isRepeated: boolean,
): Promise<{ ok: true; earlier?: Earlier; stands: string } | Refusal> {
  const title = form.title.trim()
  const total = toAmount(form.total)
  // Checked after trimming and parsing, so a title of blanks or a total of 0 is refused without a
  // request.
  if (!title || !form.branchId || total <= 0 || !form.days) return { ok: false, title: "Maydonlarni to'ldiring" }
  if (ownBranchId && form.branchId !== ownBranchId) return { ok: false, title: "Faqat o'z filialingiz uchun yarata olasiz" }
  const start = todayYmd()
  const entry = { title, branch_id: form.branchId, total_amount: total, bonus_pct: toAmount(form.percent), note: form.note.trim() || null }
  // Kept apart from `entry`, so the dates take no part in the comparison below. Otherwise a repeat
  // after midnight would differ by its start date alone.
  const days = { start_date: start, end_date: addDays(start, Number.parseInt(form.days, 10)) }
  // Nothing is sent yet: the request starts when the builder is awaited. The row gets the caller's
  // id, which lets findCampaign look for it later.
  const insert = backendClient.from('srog_campaigns').insert({ id, ...entry, ...days, created_by: userId })
  try {
    const { data } = await storeOnce(insert.select(CAMPAIGN_COLUMNS).single().throwOnError(), () => findCampaign(id), isRepeated)
    // `stands` is built from the stored row and not from the form, as the two may differ when an
    // earlier attempt was kept.
    return {
      ok: true,
      earlier: isChanged(entry, data) ? 'changed' : undefined,
      stands: `${data.title}, ${formatBonus(data.total_amount)} so'm`,
    }
  } catch (error) {
    return failure(error)
  }
}

/**
 * A missing row gives null instead of an error; a found one is wrapped in `data`, like the answer
 * of the insert.
 */
async function findCampaign(id: string) {
  const { data } = await backendClient.from('srog_campaigns').select(CAMPAIGN_COLUMNS).eq('id', id).maybeSingle().throwOnError()
  return data && { data }
}

type SrogSaleEntry = { campaignId: string; amount: number; note: string; userId: string }

const sellOnce = callOnce({
  // Looks for sales with the same campaign, amount and seller. The count covers all matches even
  // though only the newest id is fetched; the note is not compared here.
  traces: ({ campaignId, amount, userId }: SrogSaleEntry) =>
    backendClient
      .from('srog_sales')
      .select('id', { count: 'exact' })
      .match({ campaign_id: campaignId, amount, user_id: userId })
      .order('created_at', { ascending: false })
      .limit(1)
      .throwOnError(),
  call: ({ campaignId, amount, note }: SrogSaleEntry, signal) =>
    backendClient
      .rpc('record_srog_sale', { _campaign_id: campaignId, _amount: amount, _note: note.trim() || null })
      .abortSignal(signal)
      .throwOnError(),
})

/**
 * `isLast` and `bonus` exist only for a sale booked by this call, `earlier` and `stands` only for
 * one that had arrived before.
 */
type SrogSaleResult = { ok: true; isLast: boolean; bonus: number } | { ok: true; earlier: Earlier; stands: string } | Refusal

/** Books what was sold of a quick sale, with the seller's bonus. With `earlier`, an attempt had arrived before: that one stands. */
export async function recordSrogSale(entry: SrogSaleEntry, id: string): Promise<SrogSaleResult> {
  if (!entry.campaignId || entry.amount <= 0) return { ok: false, title: 'Summa kiriting' }
  try {
    const outcome = await sellOnce(entry, id)
    // `sent` is the entry of the earlier attempt, so the amount shown is the one that stands, even
    // if the user has typed another since.
    if (outcome.sent) return { ok: true, earlier: compareWith(entry, outcome.sent), stands: `${formatBonus(outcome.sent.amount)} so'm` }
    // The answer is untyped, so its fields are treated as optional; anything but a literal true
    // means that goods remain.
    const result = (outcome.answer.data ?? {}) as { is_last?: boolean; bonus?: number }
    return { ok: true, isLast: result.is_last === true, bonus: toAmount(result.bonus) }
  } catch (error) {
    return failure(error)
  }
}
