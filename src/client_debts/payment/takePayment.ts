import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier } from '#/core/backend/storeOnce'
import { sumMoney } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import type { CLIENT_PAYMENT_METHODS, ClientGroup } from '../clientDebts'

export type PaymentMethod = keyof typeof CLIENT_PAYMENT_METHODS
export type PaymentEntry = { gid: string; amount: number; method: PaymentMethod; note: string }

/** With `earlier`, an attempt had arrived before: `amount` is what stands. */
export type Taken =
  { ok: true; isFullyClosed: boolean; amount: number; earlier?: Earlier } | { ok: false; title: string; description: string }

/** Takes a repayment. The backend books an id once, whatever the amount is by then. */
export async function takePayment(client: ClientGroup, entry: PaymentEntry, id: string, isRepeated: boolean): Promise<Taken> {
  const { amount, method, note } = entry
  try {
    const before = isRepeated ? await withTimeout(readPayment(id)) : null
    // By what had arrived the client owes less.
    if (!before && (amount <= 0 || amount > client.remaining)) {
      return { ok: false, title: "Noto'g'ri summa", description: `Maksimal: ${formatUz(client.remaining)} so'm` }
    }
    const args = { _branch_id: client.branch_id, _client_key: client.key, _amount: amount, _method: method, _note: note.trim() || null }
    const { data } = await withTimeout(backendClient.rpc('apply_client_payment', { ...args, p_client_event_id: id }).throwOnError())
    const isFullyClosed = (data as { fully_closed?: boolean } | null)?.fully_closed === true
    // When the network returned, an earlier attempt may have come through with this one.
    const stored = before ?? (isRepeated ? await withTimeout(readPayment(id)) : null)
    const earlier = stored && compareWith({ amount, payment_method: method, note: note.trim() }, stored)
    if (!earlier || (!before && earlier === 'same')) return { ok: true, isFullyClosed, amount }
    return { ok: true, isFullyClosed, amount: stored.amount, earlier }
  } catch (error) {
    return { ok: false, title: 'Xatolik', description: toFriendlyError(error) }
  }
}

/** One row for each debt that it has lowered, all of one moment. The first one carries the id. */
async function readPayment(id: string) {
  const payments = () => backendClient.from('client_debt_payments').select('amount, payment_method, note, paid_by, created_at')
  const { data: first } = await payments().eq('client_event_id', id).maybeSingle().throwOnError()
  if (!first) return null
  const { paid_by, created_at, payment_method, note } = first
  const { data: parts } = await payments()
    .eq('created_at', created_at)
    .eq('paid_by', paid_by ?? '')
    .throwOnError()
  return { amount: sumMoney(parts.map((part) => part.amount)), payment_method, note }
}
