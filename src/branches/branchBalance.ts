import type { Database } from '#/core/backend/database'
import { sumMoney, toAmount } from '#/core/money'
import { isDirector } from '#/core/session/roles'

type Tables = Database['public']['Tables']
export type BranchBalance = Tables['branch_assets']['Row']
export type BranchBalanceLog = Tables['branch_asset_logs']['Row']

export const BALANCE_LOG_COLUMNS = 'id,branch_id,type,amount,balance_before,balance_after,sana,created_at,note,transfer_status'

/** What the period's summary reads of an entry. */
export type BalanceLogRow = Pick<
  BranchBalanceLog,
  'id' | 'branch_id' | 'type' | 'amount' | 'balance_before' | 'balance_after' | 'sana' | 'created_at' | 'note' | 'transfer_status'
>

/** What changes the reserve of a branch, in the order of the filter. */
export const BALANCE_EVENT_LABELS = {
  all: 'Barcha hodisalar',
  supplier_in: 'Tovar keldi',
  sale_expense: 'Savdo',
  expense: 'Xarajat',
  loan: 'Xodimga qarz',
  expired: 'Muddati o‘tgan',
  transfer_in: 'Transfer keldi',
  transfer_out: 'Transfer chiqdi',
  inventory: 'Inventarizatsiya',
  adjust: 'Tuzatish/qaytarish',
  deposit: 'Qoldiq to‘ldirildi',
  init: 'Boshlang‘ich qoldiq',
} as const

export type BalanceEvent = keyof typeof BALANCE_EVENT_LABELS
type BalanceEventKind = Exclude<BalanceEvent, 'all'>

const INCREASING: readonly BalanceEventKind[] = ['init', 'supplier_in', 'deposit', 'transfer_in']
const DECREASING: readonly BalanceEventKind[] = ['sale_expense', 'expense', 'expired', 'transfer_out']

/** Older entries call a distributor "pastavshik". */
export function normalizeSupplierWording(note: string | null): string {
  return (note ?? '')
    .replaceAll('Pastavshikka', 'Distribyutorga')
    .replaceAll('Pastavshik', 'Distribyutor')
    .replaceAll('pastavshik', 'distribyutor')
}

type Described = Pick<BalanceLogRow, 'type' | 'note'>

// The backend and people before it have written these notes with different apostrophes.
const startsLike = (row: Described, pattern: RegExp) => pattern.test((row.note ?? '').trim())

/** The money came from the till, and the goods were counted when they arrived. */
export const isAutoSupplierPayment = (row: Described): boolean => normalizeSupplierWording(row.note) === 'Distribyutorga tolov (avto)'

/** An expense leaves the reserve alone, unless it was lent to an employee. */
export function isNeutralExpenseLog(row: Described): boolean {
  if (row.type === 'adjust') return startsLike(row, /^Xarajat o['‘’ʻ]chirildi — qaytarildi/)
  return row.type === 'expense' && !startsLike(row, /^(Xarajat \(avto\):\s*)?Xodim qarz/)
}

export const isLoanLog = (row: Described): boolean =>
  row.type === 'loan' || (row.type === 'adjust' && startsLike(row, /^Xodim qarzi o['‘’ʻ]chirildi/))

export const balanceEventKind = (row: Described): BalanceEventKind =>
  row.type === 'adjust' && /^Qo['‘’ʻ]lda tahrirlash/.test(row.note ?? '') ? 'inventory' : row.type

export function balanceEventLabel(row: Described): string {
  if (isAutoSupplierPayment(row)) return 'Distribyutorga to‘lov (avto)'
  return BALANCE_EVENT_LABELS[balanceEventKind(row)] ?? 'Boshqa hodisa'
}

/** A transfer counts when it has been approved, and only as long as it is. */
export const isCountedLog = (row: Pick<BalanceLogRow, 'type' | 'transfer_status'>): boolean =>
  (row.type !== 'transfer_in' && row.type !== 'transfer_out') || row.transfer_status === 'approved'

/** By how much the entry has changed the reserve, which stood at `running`; null when nobody can tell. */
export function balanceLogEffect(row: BalanceLogRow, running: number | null): number | null {
  if (isAutoSupplierPayment(row) || isNeutralExpenseLog(row) || isLoanLog(row) || !isCountedLog(row)) return 0
  const amount = toAmount(row.amount)
  if (INCREASING.includes(row.type)) return amount
  if (DECREASING.includes(row.type)) return -amount
  return row.type === 'adjust' ? adjustmentEffect(row, amount, running) : 0
}

/** The balances tell it; entries from before they were kept go by their note. */
function adjustmentEffect(row: BalanceLogRow, amount: number, running: number | null): number | null {
  const before = row.balance_before ?? running
  if (before !== null) return sumMoney([row.balance_after, -before])
  if (balanceEventKind(row) === 'inventory') return null
  switch (normalizeSupplierWording(row.note)) {
    case 'Distribyutorga qaytarish tahrirlandi (avto)':
      return null
    case 'Distribyutorga qaytarish (avto)':
    case "Distribyutor tovar kelishi o'chirildi — qaytarildi":
      return -Math.abs(amount)
    case "Distribyutor tolovi o'chirildi — qaytarildi":
    case 'Distribyutorga qaytarish bekor qilindi':
      return Math.abs(amount)
    default:
      return amount
  }
}

export type BalanceStep = { before: number | null; effect: number | null }

/**
 * A period of the reserve's history. The filter chooses what is counted and summed up; the opening and the closing balance and
 * the single steps are those of all entries.
 */
export function summarizeBalanceLogs(
  rows: readonly BalanceLogRow[],
  priorBalance: number | null,
  currentBalance: number,
  eventFilter: BalanceEvent = 'all',
) {
  const details = new Map<string, BalanceStep>()
  let running = priorBalance
  for (const row of rows.filter(isCountedLog).sort(byTime)) {
    const effect = balanceLogEffect(row, running)
    const before = row.balance_before ?? running ?? (effect === null ? null : sumMoney([row.balance_after, -effect]))
    details.set(row.id, { before, effect })
    running = row.balance_after
  }

  const chosen = rows.filter((row) => details.has(row.id) && (eventFilter === 'all' || balanceEventKind(row) === eventFilter))
  const effects = chosen.map((row) => details.get(row.id)?.effect ?? null)
  const firstKnown = [...details.values()].find((step) => step.before !== null)
  return {
    count: chosen.length,
    income: sumMoney(effects.map((effect) => Math.max(0, effect ?? 0))),
    outflow: sumMoney(effects.map((effect) => Math.max(0, -(effect ?? 0)))),
    /** Entries that changed the reserve by nobody knows how much. */
    unknown: effects.filter((effect) => effect === null).length,
    opening: priorBalance ?? firstKnown?.before ?? currentBalance,
    closing: running ?? currentBalance,
    details,
  }
}

/** The order in which the balances follow from each other. */
export function byTime(a: BalanceLogRow, b: BalanceLogRow): number {
  const [first, second] = [a, b].map((row) => `${row.sana} ${row.created_at} ${row.id}`)
  return (first ?? '') < (second ?? '') ? -1 : 1
}

/** A manager sees the reserve of his own branch, an employee none. */
export function canViewBranchBalance(role: string | null | undefined, ownBranchId: string | null | undefined, branchId: string): boolean {
  return isDirector(role) || (role === 'menejer' && Boolean(ownBranchId) && ownBranchId === branchId)
}
