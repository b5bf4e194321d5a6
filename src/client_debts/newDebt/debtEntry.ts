import type { DayKey } from '#/core/days'
import type { HeldFile } from '#/core/files/heldFile'
import { sumMoney, toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { clientKeyOf } from '../clientDebts'
import type { ClientMatch } from './findClient'

export type DebtFiles = { photo: HeldFile | undefined; voice: HeldFile | undefined }
export type TypedDebt = {
  kind: 'new' | 'imported'
  branch_id: string
  client_name: string
  phone: string
  hasNoPhone: boolean
  address: string
  amount: string
  due_date: DayKey
  notes: string
}
/** What the dialog holds. */
export type DebtEntry = TypedDebt & DebtFiles

/** The client from whose sheet the dialog was opened: he stays as he is. */
export type NewDebtPrefill = {
  branch_id: string
  client_name: string
  phone: string
  address: string
  currentRemaining: number
  /** 0 while the limits could not be read: then that of the backend's search holds. */
  clientLimit: number
}

export const emptyEntry = (branchId: string, prefill?: NewDebtPrefill): DebtEntry => ({
  kind: 'new',
  branch_id: prefill?.branch_id ?? branchId,
  client_name: prefill?.client_name ?? '',
  phone: prefill?.phone ?? '',
  hasNoPhone: false,
  address: prefill?.address ?? '',
  amount: '',
  due_date: '',
  notes: '',
  photo: undefined,
  voice: undefined,
})

/** A client of this branch keeps the name that he has. */
export function takeName(entry: DebtEntry, matches: readonly ClientMatch[]): DebtEntry {
  const client = matches.find(({ branch_id }) => branch_id === entry.branch_id)
  return client ? { ...entry, client_name: client.client_name, address: entry.address || (client.address ?? '') } : entry
}

export type EmployeeCredit = { limit: number; used: number }
export type Refusal = { title: string; description?: string; field?: keyof TypedDebt }

export const isPhoneComplete = (phone: string): boolean => phone.replace(/\D/g, '').length === 12

/** The phone that is stored with the debt. */
export const phoneOf = ({ phone, hasNoPhone }: Pick<DebtEntry, 'phone' | 'hasNoPhone'>): string | null =>
  !hasNoPhone && isPhoneComplete(phone) ? phone : null

export const keyOfEntry = (entry: TypedDebt): string => clientKeyOf(entry.client_name, phoneOf(entry))

/** What is missing or unfinished. */
export function findGap(entry: DebtEntry, isLocked: boolean): Refusal | undefined {
  const empty = (['client_name', 'amount', 'due_date'] as const).find((field) => !entry[field].trim())
  if (empty) return { title: 'Ism, summa va qaytarish sanasi majburiy', field: empty }
  if (!entry.branch_id) return { title: 'Filial tanlanishi shart', field: 'branch_id' }
  if (!isLocked && !entry.hasNoPhone && !isPhoneComplete(entry.phone)) {
    return { title: "Telefon raqamini to'liq kiriting", description: "Raqami bo'lmasa, «Telefoni yo'q» ni yoqing", field: 'phone' }
  }
}

/** What is known of the client: whether he is stopped, what he owes, and his limit, 0 without one. */
export type KnownClient = { isBlocked: boolean; remaining: number; limit: number }

export function describeMatch(match: ClientMatch | undefined, prefill?: NewDebtPrefill): KnownClient {
  return {
    isBlocked: match?.is_blocked ?? false,
    remaining: match?.remaining ?? prefill?.currentRemaining ?? 0,
    limit: prefill?.clientLimit || toAmount(match?.limit_amount),
  }
}

/** Why he gets no credit. A debt from an older book passes the limits: the goods are long gone. */
export function refuseCredit(entry: DebtEntry, client: KnownClient, employee: EmployeeCredit): Refusal | undefined {
  if (client.isBlocked) {
    return { title: "Mijoz to'xtatilgan", description: "Yangi qarz yozib bo'lmaydi. Direktorga murojaat qiling." }
  }
  const amount = toAmount(entry.amount)
  if (amount <= 0) return { title: "Summa noto'g'ri" }
  if (entry.kind === 'imported') return

  const remaining = sumMoney([client.remaining, amount])
  if (client.limit > 0 && remaining > client.limit) {
    const description = `Limit: ${formatUz(client.limit)} so'm · Yangi qoldiq: ${formatUz(remaining)} so'm`
    return { title: 'Mijoz limiti oshdi', description }
  }
  if (employee.limit > 0 && sumMoney([employee.used, amount]) > employee.limit) {
    const description = `Limit: ${formatUz(employee.limit)} so'm, ishlatilgan: ${formatUz(employee.used)} so'm`
    return { title: 'Xodim kredit limiti oshdi', description }
  }
}
