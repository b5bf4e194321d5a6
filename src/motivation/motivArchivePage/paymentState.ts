import type { Tone } from '#/core/ui/Badge'
import { type BonusRows, netBonus, paidBonus } from '../bonusFigures'

export type PaymentState = 'unpaid' | 'partial' | 'paid'

export const PAYMENT_FILTERS: { value: 'all' | PaymentState; label: string }[] = [
  { value: 'all', label: "Barcha to'lovlar" },
  { value: 'unpaid', label: "🔴 To'lanmagan" },
  { value: 'partial', label: '🟠 Qisman' },
  { value: 'paid', label: "🟢 To'liq" },
]

/** What the filter goes by. */
export function archivePaymentState(rows: BonusRows): PaymentState {
  const [net, paid] = [netBonus(rows), paidBonus(rows)]
  if (net > 0 && paid >= net) return 'paid'
  return paid > 0 ? 'partial' : 'unpaid'
}

/** What a card says: where nothing was earned there is nothing to pay, and nobody waits for what came back. */
export function paymentBadge(rows: BonusRows): { label: string; tone: Tone } {
  const [net, paid] = [netBonus(rows), paidBonus(rows)]
  if (net === 0) return { label: '—', tone: 'neutral' }
  if (paid >= net) return { label: "🟢 To'liq to'langan", tone: 'success' }
  return paid > 0 ? { label: '🟠 Qisman', tone: 'warning' } : { label: "🔴 To'lanmagan", tone: 'destructive' }
}
