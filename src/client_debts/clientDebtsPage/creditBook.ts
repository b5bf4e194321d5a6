import { type DayKey, periodStart } from '#/core/days'
import { sumMoney } from '#/core/money'
import { isDirector } from '#/core/session/roles'
import { searchFor } from '#/core/textSearch'
import type { Tone } from '#/core/ui/Badge'
import { type ClientDebt, type ClientDebtPayment, type ClientGroup, sumOf } from '../clientDebts'

export type CreditBookTab = 'all' | 'overdue' | 'due_today' | 'active' | 'paid'

export const CREDIT_BOOK_TABS: readonly { value: CreditBookTab; label: string; tone: Tone }[] = [
  { value: 'all', label: 'Qarzdorlar', tone: 'primary' },
  { value: 'overdue', label: "Muddati o'tgan", tone: 'destructive' },
  { value: 'due_today', label: 'Bugun', tone: 'warning' },
  { value: 'active', label: 'Faol', tone: 'violet' },
  { value: 'paid', label: "To'langan", tone: 'success' },
]

export type DebtFilters = {
  status: 'all' | 'active' | 'due_today' | 'overdue'
  /** "mine", or the account of somebody who answers for debts. */
  employee: string
  branch: string
}

export const NO_FILTERS: DebtFilters = { status: 'all', employee: 'all', branch: 'all' }

export const countFilters = (filters: DebtFilters): number => Object.values(filters).filter((value) => value !== 'all').length

type Viewer = { user_id: string | null; role: string | null; branch_id: string | null } | null

/** The debts that list, tiles and workbook speak of. */
export function filterDebts(debts: readonly ClientDebt[], { status, employee, branch }: DebtFilters, viewer: Viewer): ClientDebt[] {
  const ownBranch = isDirector(viewer?.role) ? null : viewer?.branch_id
  const isMine = (debt: ClientDebt) => viewer?.user_id && [debt.employee_id, debt.created_by_employee_id].includes(viewer.user_id)
  return debts.filter(
    (debt) =>
      (!ownBranch || debt.branch_id === ownBranch) &&
      (status === 'all' || debt.status === status) &&
      (employee === 'all' || (employee === 'mine' ? isMine(debt) : debt.employee_id === employee)) &&
      (branch === 'all' || debt.branch_id === branch),
  )
}

export function findClients(clients: readonly ClientGroup[], search: string): readonly ClientGroup[] {
  const isFound = searchFor(search)
  return clients.filter(({ client_name, phone, remaining }) => isFound(client_name, phone, remaining))
}

const owes = (client: ClientGroup) => client.remaining > 0

/** Who owes most stands first, and of those who have paid the latest. */
export function sortClients(clients: readonly ClientGroup[]): ClientGroup[] {
  const lastPayment = (client: ClientGroup) => client.lastPaymentAt ?? ''
  return [
    ...clients.filter(owes).sort((a, b) => b.remaining - a.remaining),
    ...clients
      .filter((client) => !owes(client))
      .sort((a, b) => (lastPayment(a) < lastPayment(b) ? 1 : lastPayment(a) > lastPayment(b) ? -1 : 0)),
  ]
}

/** The clients of each tab, in the order in which they come. */
export function divideIntoTabs(clients: readonly ClientGroup[]): Record<CreditBookTab, ClientGroup[]> {
  const open = clients.filter(owes)
  return {
    all: open,
    overdue: open.filter(({ status }) => status === 'overdue'),
    due_today: open.filter(({ status }) => status === 'due_today'),
    active: open.filter(({ status }) => status === 'active'),
    paid: clients.filter((client) => !owes(client)),
  }
}

export const sumRemaining = (clients: readonly ClientGroup[]): number => sumMoney(clients.map((client) => client.remaining))

/** What clients have repaid of these debts since the first of the month. */
export function collectedThisMonth(payments: readonly ClientDebtPayment[], debts: readonly ClientDebt[], today: DayKey): number {
  const ids = new Set(debts.map((debt) => debt.id))
  const start = periodStart('month', today)
  const ofMonth = payments.filter(
    (payment) => ids.has(payment.debt_id) && (payment.payment_date || payment.created_at.slice(0, 10)) >= start,
  )
  return sumOf(ofMonth, 'amount')
}

/** The latest of a client's debts. */
export const newestDebt = ({ debts }: ClientGroup): ClientDebt | undefined =>
  debts.reduce<ClientDebt | undefined>((newest, debt) => (newest && newest.created_at >= debt.created_at ? newest : debt), undefined)
