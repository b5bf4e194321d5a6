import { Banknote, CreditCard, House, type LucideIcon, PiggyBank, Smartphone, WalletCards } from 'lucide-react'
import type { SaleColumn } from '#/sales/saleFields'

export type PaymentType = {
  column: SaleColumn
  label: string
  shortLabel: string
  /** Marks the channel everywhere on its page. */
  color: string
  /** The darker end of its gradient. */
  shade: string
  icon: LucideIcon
}

/** By their name in the address. */
export const PAYMENT_TYPES = {
  naqd: { column: 'naxt', label: 'Bank naqt puli', shortLabel: 'Bank naqt', color: '#f59e0b', shade: '#b45309', icon: Banknote },
  humo: { column: 'humo', label: 'Humo kartasi', shortLabel: 'Humo', color: '#0ea5e9', shade: '#0369a1', icon: CreditCard },
  uzcard: { column: 'uzkard', label: 'Uzcard kartasi', shortLabel: 'Uzcard', color: '#10b981', shade: '#047857', icon: WalletCards },
  click: { column: 'click', label: 'Click to‘lov', shortLabel: 'Click', color: '#8b5cf6', shade: '#6d28d9', icon: Smartphone },
  qora_kassa: { column: 'qora_kassa', label: 'Qora kassa', shortLabel: 'Qora', color: '#94a3b8', shade: '#475569', icon: PiggyBank },
  uyga_pul: { column: 'uyga_pul', label: 'Ikkinchi kassa', shortLabel: 'Ikkinchi kassa', color: '#f43f5e', shade: '#be123c', icon: House },
} as const satisfies Record<string, PaymentType>

export type PaymentTypeKey = keyof typeof PAYMENT_TYPES

/** Bank cash where the address names no channel. */
export const toPaymentTypeKey = (type = ''): PaymentTypeKey => (Object.hasOwn(PAYMENT_TYPES, type) ? (type as PaymentTypeKey) : 'naqd')
