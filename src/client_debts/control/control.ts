import { type DayKey, daysBetween, formatYmd, parseYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { type ClientDebt, type ClientDebtPayment, groupClientDebts, isImported, isOpenDebt, sumOf } from '../clientDebts'

export type ControlRange = 'today' | 'week' | 'month' | 'quarter' | 'year' | 'all'

export const CONTROL_RANGES: readonly { value: ControlRange; label: string }[] = [
  { value: 'today', label: 'Bugun' },
  { value: 'week', label: 'Hafta' },
  { value: 'month', label: 'Oy' },
  { value: 'quarter', label: 'Chorak' },
  { value: 'year', label: 'Yil' },
  { value: 'all', label: 'Barchasi' },
]

export function inRange<Row extends { created_at: string }>(rows: readonly Row[], range: ControlRange, today: DayKey): readonly Row[] {
  if (range === 'all') return rows
  const start = parseYmd(range === 'today' ? today : periodStart(range, today)).getTime()
  return rows.filter((row) => Date.parse(row.created_at) >= start)
}

const isOverdue = (debt: ClientDebt) => debt.status === 'overdue'
const isNew = (debt: ClientDebt) => !isImported(debt)
/** The first of the greatest. */
const greatest = <Item>(items: readonly Item[], sizeOf: (item: Item) => number): Item | undefined =>
  items.reduce<Item | undefined>((best, item) => (best !== undefined && sizeOf(best) >= sizeOf(item) ? best : item), undefined)

export type DebtControlKpis = ReturnType<typeof computeKpis>

/** The figures of the whole book, whatever period is chosen. */
export function computeKpis(
  debts: readonly ClientDebt[],
  payments: readonly ClientDebtPayment[],
  today: DayKey,
  employeeName: (userId: string) => string,
) {
  const debtors = groupClientDebts(debts).filter((client) => client.remaining > 0)
  const overdue = debts.filter(isOverdue)
  const lenders = groupBy(
    debts.filter((debt) => debt.employee_id && isNew(debt)),
    (debt) => debt.employee_id ?? '',
  )
  const topLender = greatest([...lenders], ([, own]) => sumOf(own, 'amount'))
  return {
    totalOutstanding: sumOf(debts, 'remaining_amount'),
    totalDebtors: debtors.length,
    dueToday: debts.filter((debt) => debt.due_date === today && isOpenDebt(debt)).length,
    overdueCount: overdue.length,
    overdue: sumOf(overdue, 'remaining_amount'),
    newThisMonth: sumOf(inRange(debts.filter(isNew), 'month', today), 'amount'),
    collectedThisMonth: sumOf(inRange(payments, 'month', today), 'amount'),
    largestDebtorName: greatest(debtors, (client) => client.remaining)?.client_name ?? '—',
    topEmployeeName: topLender ? employeeName(topLender[0]) : '—',
  }
}

const MOST_DAYS = 30

/** New debts and repayments of the last days on which there were any. */
export function dailySeries(debts: readonly ClientDebt[], payments: readonly ClientDebtPayment[]) {
  const dayOf = (row: { created_at: string }) => formatYmd(new Date(row.created_at))
  const [lent, collected] = [groupBy(debts.filter(isNew), dayOf), groupBy(payments, dayOf)]
  const days = [...new Set([...lent.keys(), ...collected.keys()])].sort().slice(-MOST_DAYS)
  return {
    days,
    lent: days.map((day) => sumOf(lent.get(day) ?? [], 'amount')),
    collected: days.map((day) => sumOf(collected.get(day) ?? [], 'amount')),
  }
}

export const sumByMethod = (payments: readonly ClientDebtPayment[]): { name: string; value: number }[] =>
  [...groupBy(payments, (payment) => payment.payment_method || 'naxt')].map(([name, own]) => ({ name, value: sumOf(own, 'amount') }))

export type Collection = { total: number; paid: number; remaining: number; rate: number }

function collectionOf(debts: readonly ClientDebt[]): Collection {
  const [total, paid] = [sumOf(debts, 'amount'), sumOf(debts, 'paid_amount')]
  return { total, paid, remaining: sumMoney([total, -paid]), rate: total > 0 ? Math.round((paid / total) * 100) : 0 }
}

const mostOwedFirst = (a: Collection, b: Collection) => b.remaining - a.remaining

export type EmployeeRow = Collection & { id: string; count: number; overdue: number }

/** Who answers for what. */
export function employeeRows(debts: readonly ClientDebt[]): EmployeeRow[] {
  const byEmployee = groupBy(debts, (debt) => debt.employee_id)
  return [...byEmployee]
    .flatMap(([id, own]) =>
      id ? [{ id, count: own.length, overdue: sumOf(own.filter(isOverdue), 'remaining_amount'), ...collectionOf(own) }] : [],
    )
    .sort(mostOwedFirst)
}

export type BranchRow = Collection & { id: string; clients: number }

export function branchRows(debts: readonly ClientDebt[]): BranchRow[] {
  return [...groupBy(debts, (debt) => debt.branch_id)]
    .map(([id, own]) => ({
      id,
      clients: new Set(own.map(({ client_name, phone }) => JSON.stringify([client_name, phone ?? '']))).size,
      ...collectionOf(own),
    }))
    .sort(mostOwedFirst)
}

/** The open debts that fall due from tomorrow on until today in a week. */
export function dueSoon(debts: readonly ClientDebt[], today: DayKey): ClientDebt[] {
  const isSoon = ({ due_date }: ClientDebt) => {
    const days = due_date ? daysBetween(today, due_date) : 0
    return days >= 1 && days <= 7
  }
  return debts.filter((debt) => isOpenDebt(debt) && isSoon(debt)).sort((a, b) => ((a.due_date ?? '') < (b.due_date ?? '') ? -1 : 1))
}
