import type { Database } from '#/core/backend/database'
import { type DayKey, daysBetween } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { type Role, toRole } from '#/core/session/roles'
import { withoutSigns } from '#/core/textSearch'
import type { Tone } from '#/core/ui/Badge'

type Tables = Database['public']['Tables']
/** Of the pharmacy itself and of the attempts to store a row no screen knows. */
type Shown<Table extends 'client_debts' | 'client_debt_payments'> = Omit<Tables[Table]['Row'], 'pharmacy_id' | 'client_event_id'>
export type ClientDebt = Shown<'client_debts'>
export type ClientDebtPayment = Shown<'client_debt_payments'>
export type ClientCreditLimit = Tables['client_credit_limits']['Row']
export type ClientDebtStatus = ClientDebt['status']

// Statuses, methods and limits ---------------------------------------------------------------------------------------------

export const CLIENT_DEBT_STATUS_LABELS: Record<ClientDebtStatus, { label: string; tone: Tone }> = {
  paid: { label: "To'langan", tone: 'success' },
  closed: { label: "To'langan", tone: 'success' },
  active: { label: 'Faol', tone: 'primary' },
  due_today: { label: 'Bugun muddat', tone: 'warning' },
  overdue: { label: "Muddati o'tgan", tone: 'destructive' },
  collection: { label: 'Undirishga', tone: 'neutral' },
}

export const CLIENT_PAYMENT_METHODS = { naxt: 'Naqd', karta: 'Karta', click: 'Click', bank: 'Bank' } as const

const CLIENT_STATUS_PRIORITY: Record<ClientDebtStatus, number> = { overdue: 4, due_today: 3, active: 2, paid: 1, closed: 1, collection: 0 }
/** The worst status of a client as the backend's search for clients tells it; any other number is an active one. */
export const CLIENT_STATUS_BY_PRIORITY: Readonly<Record<number, ClientDebtStatus>> = {
  4: 'overdue',
  3: 'due_today',
  2: 'active',
  1: 'paid',
}

/** For a client without a limit of his own. */
export const DEFAULT_CLIENT_DEBT_LIMIT = 5_000_000

/** What an employee may have lent to clients at one time, unless his profile says otherwise. */
export const employeeCreditLimitDefaults: Record<Role, number> = {
  xodim: 5_000_000,
  menejer: 20_000_000,
  direktor: 999_999_999_999,
}

export const clientCreditLimit = (limit?: Pick<ClientCreditLimit, 'limit_amount'> | null): number =>
  Math.max(0, toAmount(limit?.limit_amount)) || DEFAULT_CLIENT_DEBT_LIMIT

export const employeeCreditLimit = (profile?: { role?: string | null; credit_limit?: number | null } | null): number =>
  Math.max(0, toAmount(profile?.credit_limit)) || employeeCreditLimitDefaults[toRole(profile?.role)]

/** What clients still owe of the debts for which the employee answers. Debts taken over from an older book don't count. */
export function usedEmployeeCredit(
  debts: readonly Pick<ClientDebt, 'employee_id' | 'remaining_amount' | 'source_type'>[],
  userId: string,
): number {
  const own = debts.filter((debt) => debt.employee_id === userId && debt.source_type === 'new')
  return sumMoney(own.map((debt) => Math.max(0, toAmount(debt.remaining_amount))))
}

// Clients ------------------------------------------------------------------------------------------------------------------

/** A client of a branch, derived from his debts: there is no table of clients. */
export type ClientGroup = Pick<ClientDebt, 'client_name' | 'phone' | 'branch_id' | 'employee_id' | 'created_by_employee_id'> & {
  gid: string
  key: string
  address: string | null
  notes: string | null
  total: number
  paid: number
  remaining: number
  status: ClientDebtStatus
  nearestDue: DayKey | null
  lastPaymentAt: string | null
  debts: ClientDebt[]
}

/** The backend makes the same key: the end of the phone number, or the name of a client without one, without its apostrophes. */
export function clientKeyOf(name: string | null, phone: string | null): string {
  const digits = (phone ?? '').replace(/\D/g, '')
  return digits.length >= 9
    ? `p:998${digits.slice(-9)}`
    : `n:${withoutSigns(name ?? '')
        .trim()
        .toLowerCase()}`
}

type MoneyColumn = 'amount' | 'paid_amount' | 'remaining_amount'

/** Of debts or repayments. */
export const sumOf = (rows: readonly Partial<Record<MoneyColumn, number>>[], column: MoneyColumn): number =>
  sumMoney(rows.map((row) => row[column]))
export const isOpenDebt = (debt: ClientDebt): boolean => toAmount(debt.remaining_amount) > 0
/** Typed in from an older book: nobody knows on which day the client borrowed. */
export const isImported = (debt: ClientDebt): boolean => debt.source_type === 'imported'

/** Also of days and times: they sort as texts. */
const earliest = (texts: readonly (string | null)[]) => texts.filter((text) => text !== null).sort()[0] ?? null
const latest = (texts: readonly (string | null)[]) =>
  texts
    .filter((text) => text !== null)
    .sort()
    .at(-1) ?? null

/** Without this debt its repayments pay the client's other debts; what these don't take is cancelled. */
export function paymentsWithout(debtId: string, debts: readonly ClientDebt[]): { moved: number; cancelled: number } {
  const paid = sumOf(
    debts.filter(({ id }) => id === debtId),
    'paid_amount',
  )
  const others = debts.filter((debt) => debt.id !== debtId && isOpenDebt(debt))
  const moved = Math.min(paid, sumOf(others, 'remaining_amount'))
  return { moved, cancelled: sumMoney([paid, -moved]) }
}

/** The clients in the order of their first debt, which gives each his name: with the newest first, that is the latest spelling. */
export function groupClientDebts(debts: readonly ClientDebt[]): ClientGroup[] {
  const groups = groupBy(debts, (debt) => `${debt.branch_id}|${clientKeyOf(debt.client_name, debt.phone)}`)
  return [...groups].flatMap(([gid, own]) => (own[0] ? describeClient(gid, own[0], own) : []))
}

function describeClient(gid: string, first: ClientDebt, debts: ClientDebt[]): ClientGroup {
  const { client_name, phone, branch_id, employee_id, created_by_employee_id } = first
  const open = debts.filter(isOpenDebt)
  return {
    gid,
    key: clientKeyOf(client_name, phone),
    client_name,
    phone,
    branch_id,
    employee_id,
    created_by_employee_id,
    address: debts.find((debt) => debt.address)?.address ?? null,
    notes: debts.find((debt) => debt.notes)?.notes ?? null,
    total: sumOf(debts, 'amount'),
    paid: sumOf(debts, 'paid_amount'),
    remaining: sumOf(debts, 'remaining_amount'),
    status: worstStatus(open),
    nearestDue: earliest(open.map((debt) => debt.due_date)),
    lastPaymentAt: latest(debts.map((debt) => debt.last_payment_at)),
    debts,
  }
}

/** Only who owes nothing has paid. Of equal statuses the first counts. */
function worstStatus(open: readonly ClientDebt[]): ClientDebtStatus {
  const rank = (status: ClientDebtStatus) => CLIENT_STATUS_PRIORITY[status] ?? 0
  const [first, ...others] = open.map((debt) => debt.status)
  return first ? others.reduce((worst, status) => (rank(status) > rank(worst) ? status : worst), first) : 'paid'
}

export type DueLabel = { text: string; tone: 'bad' | 'warn' | 'ok' | 'done' }

export function describeDue(dueDate: DayKey | null, remaining: number, today: DayKey): DueLabel | null {
  if (remaining <= 0) return { text: 'Yopilgan', tone: 'done' }
  if (!dueDate) return null
  const days = daysBetween(today, dueDate)
  if (days < 0) return { text: `${-days} kun kechikdi`, tone: 'bad' }
  if (days === 0) return { text: 'Bugun muddat', tone: 'warn' }
  return { text: `${days} kun qoldi`, tone: days <= 3 ? 'warn' : 'ok' }
}

// Messages -----------------------------------------------------------------------------------------------------------------

/** "998901234567", as links to SMS, WhatsApp and Telegram need it; null for a number that is none of the country's. */
export function normalizeUzPhone(phone: string | null | undefined): string | null {
  const digits = (phone ?? '').replace(/\D/g, '')
  if (/^998\d{9}$/.test(digits)) return digits
  return digits.length === 9 ? `998${digits}` : null
}

/** What a message to the client says of his debts. */
export type ClientDebtSummary = {
  clientName: string
  phone: string | null
  total: number
  paid: number
  remaining: number
  debtDate: string | null
  debtCount: number
  nearestDue: DayKey | null
  lastPaymentAt: string | null
  note: string | null
}

/** The open debts; of a client who owes nothing all that he ever had. */
export function summarizeClientGroup(group: ClientGroup): ClientDebtSummary {
  const open = group.debts.filter(isOpenDebt)
  const debts = open.length > 0 ? open : group.debts
  const notes = new Set(debts.map((debt) => debt.notes?.trim()).filter(Boolean))
  return {
    clientName: group.client_name,
    phone: group.phone,
    total: sumOf(debts, 'amount'),
    paid: sumOf(debts, 'paid_amount'),
    remaining: group.remaining,
    debtDate: debts.some(isImported) ? null : earliest(debts.map((debt) => debt.created_at)),
    debtCount: debts.length,
    nearestDue: group.nearestDue,
    lastPaymentAt: group.lastPaymentAt,
    note: [...notes].join('; ') || null,
  }
}

export function summarizeSingleDebt(group: ClientGroup, debt: ClientDebt): ClientDebtSummary {
  return {
    clientName: group.client_name,
    phone: group.phone,
    total: toAmount(debt.amount),
    paid: toAmount(debt.paid_amount),
    remaining: toAmount(debt.remaining_amount),
    debtDate: isImported(debt) ? null : debt.created_at,
    debtCount: 1,
    nearestDue: isOpenDebt(debt) ? debt.due_date : null,
    lastPaymentAt: debt.last_payment_at,
    note: debt.notes,
  }
}
