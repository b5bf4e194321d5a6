/*
 * Checks, books, corrects and cancels bonus payouts. An entry first goes through `findMistake`
 * with the limits from `payoutLimits`, which is a separate step: `payBonus` doesn't repeat it.
 * Booking and cancelling may be sent again after a lost answer, so both come with a lookup by
 * payout id that tells what has been stored. Failures reach the caller as a result with an error
 * text, not as an exception.
 */
import { backendClient } from '#/core/backend/client'
import { correctBy } from '#/core/backend/correctRow'
import { toFriendlyError } from '#/core/backend/errors'
import { outcomeOf } from '#/core/backend/outcome'
import { bookOnce, type Earlier, refuseDeleted, storeOnce } from '#/core/backend/storeOnce'
import { toAmount } from '#/core/money'
import { sendSaleFirst } from '#/sales/sendSaleFirst'
import { formatBonus } from '../../bonusFigures'
import type { MotivationPayout } from '../../campaign'

/** In cash, or against what the employee owes. */
export type PayoutMethod = 'cash' | 'debt'

export type BonusPayTarget = { campaign_id: string; branch_id: string | null; employee_id: string }
export type PayoutEntry = BonusPayTarget & {
  method: PayoutMethod
  amount: string
  note: string
}
type Stored = { amount: number; payout_method: PayoutMethod; note: string | null }

/** What may be paid at most in either way. */
type PayoutLimits = { available: number; debt: number }

export const payoutLimits = (balance: number, openLoans: number): PayoutLimits => {
  // An employee who got too much has a balance below 0; he can be paid nothing, so -5,000 becomes
  // 0.
  const available = Math.max(0, balance)
  // A debt payout is bound by the bonus as well as by the loans: 120,000 and 50,000 allow 50,000,
  // but 30,000 and 50,000 allow 30,000.
  return { available, debt: Math.min(available, openLoans) }
}

/** The first mistake of an entry, or ''. */
export function findMistake({ method, amount }: Pick<PayoutEntry, 'method' | 'amount'>, limits: PayoutLimits): string {
  // The negated comparison refuses NaN along with zero and negative amounts; `<= 0` would let NaN
  // through.
  if (!(toAmount(amount) > 0)) return 'Miqdorni kiriting'
  // The debt limit comes first because it is the tighter one and has its own text. Exactly the
  // limit is accepted.
  if (method === 'debt' && toAmount(amount) > limits.debt) return `Maksimum: ${formatBonus(limits.debt)} so'm (bonus va qarz qoldig'i)`
  return toAmount(amount) > limits.available ? `Mavjud bonus: ${formatBonus(limits.available)} so'm` : ''
}

/** With `earlier`, an attempt had arrived before: that one stands. */
type Result = { ok: true; stored: Stored; earlier?: Earlier } | { ok: false; error: string }

export async function payBonus(entry: PayoutEntry, id: string, isRepeated: boolean): Promise<Result> {
  // A note of nothing but spaces becomes null. This object is what gets compared, booked and
  // returned, so the amount is converted once.
  const typed: Stored = { amount: toAmount(entry.amount), payout_method: entry.method, note: entry.note.trim() || null }
  const request = {
    _employee_id: entry.employee_id,
    _branch_id: entry.branch_id,
    _amount: typed.amount,
    _campaign_id: entry.campaign_id,
    _note: typed.note,
    p_client_event_id: id,
  }
  const procedure = entry.method === 'debt' ? 'pay_motivation_bonus_to_debt' : 'pay_motivation_bonus'
  try {
    // Awaited before the booking; if it fails, the catch below answers and no payout is requested.
    if (entry.method === 'cash' && entry.branch_id) await sendSaleFirst(entry.branch_id) // a manager pays out of the till
    // Its balance counts one that has arrived, and would refuse it now.
    const booked = await bookOnce(typed, backendClient.rpc(procedure, request).throwOnError(), () => findPayout(id), isRepeated)
    // The spread comes last, so that for an earlier attempt the fields of `booked` win over what
    // was typed now.
    return { ok: true, stored: typed, ...(booked.earlier && booked) }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, 'Xatolik') }
  }
}

/**
 * Looks a payout up by the id the attempt was sent with. No row gives null; a row goes through
 * `refuseDeleted` before it is returned, and the deletion flag is taken off so that just the
 * fields of `Stored` remain.
 */
async function findPayout(id: string): Promise<Stored | null> {
  const payouts = backendClient.from('motivation_payouts').select('amount, payout_method, note, is_deleted')
  const { data } = await payouts.eq('id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { is_deleted, ...stored } = data
  refuseDeleted({ is_deleted }, id)
  return stored
}

export type PayoutCorrection = { payout: Pick<MotivationPayout, 'id' | 'amount' | 'note'>; amount: string; note: string; reason: string }

export function editPayout({ payout, amount, note, reason }: PayoutCorrection) {
  // `_seen` carries the amount and note the caller started from, next to the new ones.
  const values = { _amount: toAmount(amount), _note: note.trim() || null, _seen: { amount: payout.amount, note: payout.note } }
  const edit = backendClient.rpc('edit_motivation_payout', { _payout_id: payout.id, ...values, _reason: reason })
  return outcomeOf(correctBy(edit.throwOnError()), 'Xatolik')
}

/** One that is cancelled already, by an attempt whose answer got lost, is refused: what the payout says has the last word. */
export function cancelPayout(id: string, reason: string) {
  const cancelling = backendClient.rpc('delete_motivation_payout', { _payout_id: id, _reason: reason }).throwOnError()
  return outcomeOf(
    storeOnce(cancelling, () => findCancelled(id), true),
    'Xatolik',
  )
}

/**
 * A payout that still counts gives null here just like a missing one, so a row is proof of the
 * cancellation.
 */
async function findCancelled(id: string) {
  const payouts = backendClient.from('motivation_payouts').select('id').eq('id', id).eq('is_deleted', true)
  return (await payouts.maybeSingle().throwOnError()).data
}
