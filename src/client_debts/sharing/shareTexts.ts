import { formatDateDmy, formatDateTime } from '#/core/days'
import { formatSpaced } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { getPharmacyName } from '#/core/session/pharmacy'
import { type ClientDebt, type ClientDebtSummary, type ClientGroup, summarizeClientGroup, summarizeSingleDebt } from '../clientDebts'
import { newestDebt } from '../clientDebtsPage/creditBook'

type ClientFields = ClientDebtSummary & { branchName: string; contactPhone: string | null }
type InternalFields = {
  clientName: string
  phone: string | null
  amount: number
  remaining: number | null
  date: string
  note: string | null
  createdBy: string
  /** When messages about the debt have reached the client. */
  smsSentAt: readonly string[]
}

export type ShareTab = 'client' | 'internal'

export type DebtShareTarget = {
  client: ClientFields
  internal: InternalFields
  photoPath: string | null
  voicePath: string | null
  defaultTab: ShareTab
}

type ShareOptions = {
  /** One debt alone; otherwise the client's texts speak of all, the internal one of his newest. */
  debt?: ClientDebt
  /** What the internal text names as owed; otherwise what is left of the debt. */
  remaining?: number
  tab: ShareTab
  branchName: string
  contactPhone: string | null
  nameOf: (userId: string | null) => string
  smsTimesOf?: (debtId: string) => string[]
}

export function makeShareTarget(
  client: ClientGroup,
  { debt, remaining, tab, nameOf, smsTimesOf, ...branch }: ShareOptions,
): DebtShareTarget {
  const chosen = debt ?? newestDebt(client)
  return {
    client: { ...(debt ? summarizeSingleDebt(client, debt) : summarizeClientGroup(client)), ...branch },
    internal: {
      clientName: client.client_name,
      phone: client.phone,
      amount: chosen?.amount || client.total,
      remaining: remaining ?? chosen?.remaining_amount ?? client.remaining,
      date: chosen?.created_at ?? new Date().toISOString(),
      note: chosen?.notes ?? null,
      createdBy: nameOf(chosen?.created_by_employee_id || chosen?.employee_id || null),
      smsSentAt: (chosen && smsTimesOf?.(chosen.id)) ?? [],
    },
    photoPath: chosen?.photo_url || null,
    voicePath: chosen?.voice_url || null,
    defaultTab: tab,
  }
}

const inLines = (lines: readonly (string | false | undefined)[]) => lines.filter((line) => typeof line === 'string').join('\n')

/** What the client is told. */
export function buildClientDebtText(client: ClientFields & { hasPhoto: boolean; hasVoice: boolean }): string {
  const { branchName, contactPhone, total, paid, remaining, debtDate, debtCount, nearestDue } = client
  const greeting = `Assalomu alaykum, ${client.clientName.trim() || 'mijoz'}!`
  const shop = getPharmacyName() + (branchName && ` (${branchName})`)
  const closing = [contactPhone && `Savollar uchun: ${formatUzPhone(contactPhone) || contactPhone}`, 'Rahmat!'].filter(Boolean).join('\n')
  if (remaining <= 0) return inLines([greeting, `${shop}dagi qarzingiz to'liq yopildi.`, closing])

  const times = debtCount > 1 ? ` (jami ${debtCount} marta)` : ''
  const proof = [client.hasPhoto && 'Rasm', client.hasVoice && 'ovozli tasdiq'].filter(Boolean).join(' va ')
  const note = client.note?.trim()
  return inLines([
    greeting,
    debtDate && total > 0
      ? `Siz ${formatDateDmy(debtDate)} kuni ${shop}dan ${formatSpaced(total)} so'mlik dori-darmonni qarzga olgansiz${times}.`
      : `${shop}dagi qarzingiz haqida eslatma.`,
    note ? `Izoh: ${note}` : undefined,
    paid > 0 && `To'langan: ${formatSpaced(paid)} so'm`,
    `Qolgan qarz: ${formatSpaced(remaining)} so'm`,
    nearestDue ? `To'lov muddati: ${formatDateDmy(nearestDue)}` : undefined,
    proof ? `${proof} alohida yuboriladi.` : undefined,
    closing,
  ])
}

/** What a colleague is told. */
export function buildInternalDebtText(debt: InternalFields): string {
  const times = [...debt.smsSentAt].sort()
  return inLines([
    getPharmacyName(),
    "📋 Qarz ma'lumoti (ichki, xodimlar uchun)",
    `Mijoz: ${debt.clientName}`,
    debt.phone ? `Telefon: ${debt.phone}` : undefined,
    `Qarz: ${formatSpaced(debt.amount)} so'm`,
    debt.remaining !== null && debt.remaining !== debt.amount && `Qolgan: ${formatSpaced(debt.remaining)} so'm`,
    `Sana: ${formatDateTime(debt.date)}`,
    `Izoh: ${debt.note?.trim() || '—'}`,
    `Rasmiylashtirdi: ${debt.createdBy || '—'}`,
    times.length ? `SMS: ${times.length} marta xabar yuborilgan` : 'SMS: yuborilmagan',
    ...times.map((time, index) => `  ${index + 1}) ${formatDateTime(time)}`),
    '━'.repeat(14),
  ])
}

/** Links that open a chat with this number, "998901234567". */
export const chatLinks = (number: string, text: string) => ({
  sms: `sms:+${number}?body=${encodeURIComponent(text)}`,
  whatsApp: `https://wa.me/${number}?text=${encodeURIComponent(text)}`,
  telegram: `https://t.me/+${number}`,
})
