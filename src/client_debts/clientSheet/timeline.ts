import { keepPreviousData, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { queryKeys } from '#/core/query/queryKeys'
import type { SmsDetail } from '#/messaging/SmsDetailDialog'
import { CLIENT_PAYMENT_METHODS, type ClientDebt, type ClientDebtPayment, type ClientGroup, isImported } from '../clientDebts'

type ClientDebtEvent = Pick<
  Database['public']['Tables']['client_debt_events']['Row'],
  'id' | 'debt_id' | 'event_type' | 'payload' | 'created_at'
>
export type DebtSms = SmsDetail & { related_id: string | null }
export type DebtHistory = { payments: ClientDebtPayment[]; messages: DebtSms[]; events: ClientDebtEvent[] }

const PAGE_SIZE = 1000
/** An address holds only so many ids. */
const IDS_AT_ONCE = 100

type Page<Row> = PromiseLike<{ data: Row[] | null; error: unknown }>

async function readForDebts<Row>(ids: string[], read: (ids: string[], from: number, to: number) => Page<Row>): Promise<Row[]> {
  const parts = Array.from({ length: Math.ceil(ids.length / IDS_AT_ONCE) }, (_, i) => ids.slice(i * IDS_AT_ONCE, (i + 1) * IDS_AT_ONCE))
  const rows = await Promise.all(parts.map((part) => fetchAllPages((from, to) => read(part, from, to), { pageSize: PAGE_SIZE })))
  return rows.flat()
}

const newestFirst = { ascending: false }

/** What happened to the debts of a client: repayments, messages, and what was changed or deleted. */
export const historyQuery = ({ gid, debts }: ClientGroup) => {
  const ids = debts.map((debt) => debt.id)
  return queryOptions({
    queryKey: [...queryKeys.clientDebtLedger(gid), ids],
    placeholderData: keepPreviousData,
    queryFn: async (): Promise<DebtHistory> => {
      const [payments, messages, events] = await Promise.all([
        readForDebts(ids, (part, from, to) =>
          backendClient
            .from('client_debt_payments')
            .select('*')
            .in('debt_id', part)
            .order('created_at', newestFirst)
            .order('id')
            .range(from, to),
        ),
        readForDebts<DebtSms>(ids, (part, from, to) =>
          backendClient
            .from('notification_outbox')
            .select(
              'id, related_id, channel, template_key, recipient_name, recipient_phone, rendered_body, status, attempts, last_error, variables, sent_at, created_at',
            )
            .like('related_type', 'client_debt%')
            .in('related_id', part)
            .order('created_at', newestFirst)
            .order('id')
            .range(from, to),
        ),
        readForDebts<ClientDebtEvent>(ids, (part, from, to) =>
          backendClient
            .from('client_debt_events')
            .select('id, debt_id, event_type, payload, created_at')
            .in('debt_id', part)
            .in('event_type', ['due_changed', 'responsible_changed', 'payment_deleted'])
            .order('created_at', newestFirst)
            .order('id')
            .range(from, to),
        ),
      ])
      return { payments, messages, events }
    },
  })
}

export type ClientTimelineEntry = {
  /** Unlike any other, also of another kind. */
  id: string
  /** Of the record itself. */
  rawId: string
  kind: 'out' | 'in' | 'sms' | 'event'
  date: string
  label: string
  amount?: number
  who?: string
  note?: string | null
  method?: string
  debt?: ClientDebt
  sms?: DebtSms
}

const SMS_LABELS: Readonly<Record<string, string>> = {
  client_debt_created: 'Qarz haqida SMS',
  client_debt_payment_received: "To'lov haqida SMS",
  client_debt_paid_full: 'Qarz yopildi SMS',
  client_debt_reminder_before: 'Muddat oldi eslatma',
  client_debt_reminder_due: 'Muddat kuni eslatma',
  client_debt_reminder_3: '3 kun kechikish eslatmasi',
  client_debt_reminder_7: '7 kun kechikish eslatmasi',
  client_debt_reminder_15: '15 kun kechikish eslatmasi',
}

const methodLabel = (method: string | null) => CLIENT_PAYMENT_METHODS[(method || 'naxt') as keyof typeof CLIENT_PAYMENT_METHODS] ?? method

function eventLabel({ event_type, payload }: ClientDebtEvent): string {
  const { to, amount } = (payload ?? {}) as { to?: string; amount?: number }
  if (event_type === 'due_changed') return `Muddat o'zgardi: ${formatDateDmy(to) || '—'}`
  if (event_type === 'payment_deleted') return `To'lov o'chirildi: ${formatUz(toAmount(amount))} so'm`
  return "Mas'ul xodim o'zgardi"
}

/** The newest first; of the same moment debts, repayments, messages and events in this order. */
export function buildTimeline(
  debts: readonly ClientDebt[],
  history: DebtHistory | undefined,
  nameOf: (userId: string | null) => string,
): ClientTimelineEntry[] {
  const { payments = [], messages = [], events = [] } = history ?? {}
  const entries: ClientTimelineEntry[] = [
    ...debts.map((debt) => ({
      id: `d-${debt.id}`,
      rawId: debt.id,
      kind: 'out' as const,
      date: debt.created_at,
      label: isImported(debt) ? 'Eski qarz kiritildi' : 'Qarz berildi',
      amount: toAmount(debt.amount),
      who: nameOf(debt.created_by_employee_id || debt.employee_id),
      note: debt.notes,
      debt,
    })),
    ...payments.map((payment) => ({
      id: `p-${payment.id}`,
      rawId: payment.id,
      kind: 'in' as const,
      date: payment.created_at,
      label: "To'lov qabul qilindi",
      amount: toAmount(payment.amount),
      who: nameOf(payment.received_by_employee_id || payment.paid_by),
      note: payment.note,
      method: methodLabel(payment.payment_method),
    })),
    ...messages.map((sms) => ({
      id: `s-${sms.id}`,
      rawId: sms.id,
      kind: 'sms' as const,
      date: sms.sent_at ?? sms.created_at,
      label: SMS_LABELS[sms.template_key] ?? 'SMS',
      sms,
    })),
    ...events.map((event) => ({
      id: `e-${event.id}`,
      rawId: event.id,
      kind: 'event' as const,
      date: event.created_at,
      label: eventLabel(event),
    })),
  ]
  return entries.sort((a, b) => (a.date < b.date ? 1 : a.date > b.date ? -1 : 0))
}

export const isDelivered = ({ status }: Pick<SmsDetail, 'status'>): boolean => status === 'sent' || status === 'delivered'
