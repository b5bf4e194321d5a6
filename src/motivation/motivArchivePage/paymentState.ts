import type { Tone } from '#/core/ui/Badge'
import { netBonus, paidBonus, rowsBy, unpaidBonus } from '../bonusFigures'
import type { CampaignBonus } from './archiveQueries'

export type PaymentState = 'unpaid' | 'partial' | 'paid'

export const PAYMENT_FILTERS: { value: 'all' | PaymentState; label: string }[] = [
  { value: 'all', label: "Barcha to'lovlar" },
  { value: 'unpaid', label: "🔴 To'lanmagan" },
  { value: 'partial', label: '🟠 Qisman' },
  { value: 'paid', label: "🟢 To'liq" },
]

/** Who got too much takes nothing from the others. */
const isSettled = (rows: CampaignBonus) => [...rowsBy('employee_id', rows).values()].every((own) => unpaidBonus(own) <= 0)

/** What the filter goes by. */
export function archivePaymentState(rows: CampaignBonus): PaymentState {
  if (netBonus(rows) > 0 && isSettled(rows)) return 'paid'
  return paidBonus(rows) > 0 ? 'partial' : 'unpaid'
}

/** What a card says: where nothing was earned there is nothing to pay, and nobody waits for what came back. */
export function paymentBadge(rows: CampaignBonus): { label: string; tone: Tone } {
  if (isSettled(rows)) return netBonus(rows) === 0 ? { label: '—', tone: 'neutral' } : { label: "🟢 To'liq to'langan", tone: 'success' }
  return paidBonus(rows) > 0 ? { label: '🟠 Qisman', tone: 'warning' } : { label: "🔴 To'lanmagan", tone: 'destructive' }
}
