import type { Database } from '#/core/backend/database'
import type { Tone } from '#/core/ui/Badge'

export type OutboxItem = Database['public']['Tables']['notification_outbox']['Row']

/** How far a message is. */
export const SMS_STATUSES: Record<OutboxItem['status'], { label: string; tone: Tone }> = {
  queued: { label: 'Navbatda', tone: 'warning' },
  sending: { label: 'Yuborilmoqda', tone: 'primary' },
  sent: { label: 'Yuborilgan', tone: 'success' },
  delivered: { label: 'Yetkazildi', tone: 'success' },
  failed: { label: 'Xato', tone: 'destructive' },
  cancelled: { label: 'Bekor qilingan', tone: 'neutral' },
}

const TEMPLATE_LABELS: Readonly<Record<string, string>> = {
  client_debt_created: 'Yangi qarz',
  client_debt_payment: "To'lov qabul qilindi",
  client_debt_payment_received: "To'lov qabul qilindi",
  client_debt_paid_full: "Qarz to'liq yopildi",
  client_debt_reminder: 'Muddat eslatmasi',
  client_debt_reminder_before: 'Muddat yaqinlashdi',
  client_debt_reminder_due: 'Muddat eslatmasi',
  client_debt_reminder_3: "3 kun o'tdi",
  client_debt_reminder_7: "7 kun o'tdi",
  client_debt_reminder_15: "15 kun o'tdi",
  client_debt_overdue: "Muddat o'tgan",
  supplier_payment: "Ta'minotchiga to'lov",
  supplier_delivery: 'Tovar qabuli',
  supplier_return: 'Tovar qaytarildi',
  broadcast_message: 'Xodimlarga xabar',
}

export const smsTemplateLabel = (key: string): string => TEMPLATE_LABELS[key] ?? key

type Content = Pick<OutboxItem, 'rendered_body' | 'variables'>

const variablesOf = ({ variables }: Pick<OutboxItem, 'variables'>): Record<string, unknown> =>
  variables && typeof variables === 'object' && !Array.isArray(variables) ? variables : {}

/** The branch for which a message was sent; the empty text when it names none. */
export const smsBranch = (item: Pick<OutboxItem, 'variables'>): string => String(variablesOf(item).branch_name ?? '')

/** The text as it was sent, or what it will be made of; the empty text when neither was kept. */
export function smsContent(item: Content): string {
  const lines = Object.entries(variablesOf(item)).map(([name, value]) => `${name}: ${value ?? ''}`)
  return item.rendered_body || lines.join('\n')
}
