import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { registerTotal, type SaleValues } from './saleFields'

type Tables = Database['public']['Tables']
export type CashLedgerEntry = Tables['cash_ledger']['Row']
export type CashLedgerBalance = Tables['cash_ledger_balances']['Row']
export type CashLedgerCategory = CashLedgerEntry['category']

/** From this day on the turnover counts the card and cash channels with the second cash and the surplus. */
export const SECOND_CASH_CUTOVER_DATE: DayKey = '2026-09-10'

/** What moves a branch's second cash. The group is a heading that related categories share. */
export const CASH_LEDGER_CATEGORIES: Record<
  CashLedgerCategory,
  { direction: CashLedgerEntry['direction']; group: string; emoji: string; label: string }
> = {
  sale_second_cash: { direction: 'in', group: 'Savdodan', emoji: '🏠', label: 'Ikkinchi kassa savdosi' },
  surplus: { direction: 'in', group: 'Ortiqcha summa', emoji: '➕', label: 'Ortiqcha summa' },
  client_debt_payment: { direction: 'in', group: 'Mijoz qarz to‘lovlari', emoji: '🤝', label: 'Mijoz qarz to‘lovi' },
  employee_debt_payment: { direction: 'in', group: 'Xodim qarz to‘lovlari', emoji: '👤', label: 'Xodim qarz to‘lovi' },
  other_in: { direction: 'in', group: 'Boshqa kirimlar', emoji: '📥', label: 'Boshqa kirim' },
  shortage_fill: { direction: 'in', group: 'Kamomad to‘ldirish', emoji: '➕', label: 'Kamomad to‘ldirildi' },
  expense: { direction: 'out', group: 'Xarajatlar', emoji: '🧾', label: 'Xarajat' },
  qora_kassa_out: { direction: 'out', group: 'Qora kassa', emoji: '🖤', label: 'Qora kassa' },
  supplier_payment: { direction: 'out', group: 'Distribyutorlar', emoji: '🚚', label: 'Distribyutorga to‘lov' },
  doctor_bonus: { direction: 'out', group: 'Bonuslar', emoji: '🩺', label: 'Shifokor bonusi' },
  employee_bonus: { direction: 'out', group: 'Bonuslar', emoji: '🎁', label: 'Xodim bonusi' },
  client_debt_issued: { direction: 'out', group: 'Mijozlarga berilgan qarz', emoji: '📕', label: 'Mijozga qarz berildi' },
  employee_loan_issued: { direction: 'out', group: 'Xodimlarga berilgan qarz', emoji: '📗', label: 'Xodimga qarz berildi' },
  customer_return: { direction: 'out', group: 'Qaytarib olingan tovar', emoji: '↩️', label: 'Qaytarib olingan tovar' },
  collection_out: { direction: 'out', group: 'Inkassatsiya', emoji: '🏦', label: 'Inkassatsiya (topshirildi)' },
  surplus_collection_out: { direction: 'out', group: 'Ortiqcha summa', emoji: '🏦', label: 'Ortiqcha summa inkassatsiyasi' },
  other_out: { direction: 'out', group: 'Boshqa chiqimlar', emoji: '📤', label: 'Boshqa chiqim' },
}

// The backend may know a category before this version of the application does.
function findCategory(key: string) {
  return Object.hasOwn(CASH_LEDGER_CATEGORIES, key) ? CASH_LEDGER_CATEGORIES[key as CashLedgerCategory] : undefined
}

export const ledgerCategoryLabel = (key: string): string => findCategory(key)?.label ?? key
export const ledgerCategoryEmoji = (key: string): string => findCategory(key)?.emoji ?? '•'

/** Money that the branch handed over is not spent. */
export const HAND_OVERS: readonly string[] = ['collection_out', 'surplus_collection_out'] satisfies CashLedgerCategory[]

type LedgerSum = { category: string; label: string; amount: number }
export type LedgerMovement = Pick<CashLedgerEntry, 'direction' | 'amount' | 'reversed_at' | 'reversal_of_id'> & { category: string }
export type LedgerDaySummary = ReturnType<typeof summarizeLedger>

/** What moved the second cash, by category. A cancelled movement and the one that cancels it both count for nothing. */
export function summarizeLedger(rows: readonly LedgerMovement[]) {
  const valid = rows.filter((row) => !row.reversed_at && !row.reversal_of_id)
  const inflow = sumByCategory(valid.filter((row) => row.direction === 'in'))
  const outflow = sumByCategory(valid.filter((row) => row.direction !== 'in'))

  const totalIn = sumMoney(inflow.map((sum) => sum.amount))
  const totalOut = sumMoney(outflow.map((sum) => sum.amount))
  const amountOf = (sums: LedgerSum[], category: CashLedgerCategory) => sums.find((sum) => sum.category === category)?.amount ?? 0
  const collectionOut = sumMoney([amountOf(outflow, 'collection_out'), amountOf(outflow, 'surplus_collection_out')])
  const qoraKassaOut = amountOf(outflow, 'qora_kassa_out')
  const clientDebtOut = amountOf(outflow, 'client_debt_issued')
  const employeeLoanOut = amountOf(outflow, 'employee_loan_issued')

  return {
    inflow,
    outflow,
    totalIn,
    totalOut,
    net: sumMoney([totalIn, -totalOut]),
    collectionOut,
    /** What the day leaves to be handed over, whether or not it has been handed over yet. */
    cashRemaining: sumMoney([totalIn, -totalOut, collectionOut]),
    secondCashIn: amountOf(inflow, 'sale_second_cash'),
    surplusIn: amountOf(inflow, 'surplus'),
    qoraKassaOut,
    clientDebtOut,
    employeeLoanOut,
    customerReturnOut: amountOf(outflow, 'customer_return'),
    /** Spent for good: neither handed over nor lent, and on the books. */
    spendOut: sumMoney([totalOut, -qoraKassaOut, -collectionOut, -clientDebtOut, -employeeLoanOut]),
  }
}

/** The largest first; equal ones in the order in which they first occurred. */
function sumByCategory(rows: readonly LedgerMovement[]): LedgerSum[] {
  return [...new Set(rows.map((row) => row.category))]
    .map((category) => ({
      category,
      label: ledgerCategoryLabel(category),
      amount: sumMoney(rows.filter((row) => row.category === category).map((row) => row.amount)),
    }))
    .sort((a, b) => b.amount - a.amount)
}

const CASH_DAY_STATUSES = {
  empty: { label: 'Bo‘sh kun', hint: 'Bu kunda tranzaksiya yo‘q' },
  negative: { label: 'Kassa minusda', hint: 'Chiqim kirimdan ko‘p — tekshirish kerak' },
  awaiting_collection: { label: 'Inkassatsiya kutilmoqda', hint: 'Kassada topshirilmagan pul bor' },
  clean: { label: 'Kassa yopilgan', hint: 'Kassada qolgan pul yo‘q' },
} as const

export type CashDayStatus = keyof typeof CASH_DAY_STATUSES
export type CashDayStatusInfo = { key: CashDayStatus; label: string; hint: string }

type DayTotals = Pick<LedgerDaySummary, 'totalIn' | 'totalOut' | 'net'> & Partial<Pick<LedgerDaySummary, 'cashRemaining'>>

export function cashDayStatus(summary: DayTotals, remaining = summary.cashRemaining ?? summary.net): CashDayStatusInfo {
  const key = findStatus(summary, remaining)
  return { key, ...CASH_DAY_STATUSES[key] }
}

function findStatus({ totalIn, totalOut }: DayTotals, remaining: number): CashDayStatus {
  if (totalIn === 0 && totalOut === 0) return 'empty'
  if (remaining < 0) return 'negative'
  return remaining > 0 ? 'awaiting_collection' : 'clean'
}

export function salesRegisterTotal(sales: readonly SaleValues[]): number {
  return sumMoney(sales.map(registerTotal))
}

/** "Jami savdo aylanmasi": all takings but the off-book cash. The one on the director's home is `salesChannelSum`. */
export function salesMoneyTotal(sales: readonly SaleValues[]): number {
  return sumMoney([salesRegisterTotal(sales), ...sales.flatMap((sale) => [sale.uyga_pul, sale.ortiqcha_summa])])
}

export function salesRegisterTotalPlus(sales: readonly SaleValues[], extra: unknown): number {
  return sumMoney([salesRegisterTotal(sales), extra])
}

/** The amounts of a sale that is being entered, as far as they move the second cash. */
export type SecondCashDraft = Partial<Record<'uyga_pul' | 'ortiqcha_summa' | 'qora_kassa' | 'customer_return', number | string | null>>

/** Lays the sale that is being entered over what the ledger says of the day. */
export function countCashDraftAdjust(remaining: number, surplusIn: number, draft: SecondCashDraft = {}) {
  const amount = (value: unknown) => Math.max(0, toAmount(value))
  const surplus = amount(draft.ortiqcha_summa)
  const inDelta = sumMoney([amount(draft.uyga_pul), surplus])
  const outDelta = sumMoney([amount(draft.qora_kassa), amount(draft.customer_return)])
  return {
    balance: sumMoney([remaining, inDelta, -outDelta]),
    surplus: sumMoney([surplusIn, surplus]),
    inDelta,
    outDelta,
    active: inDelta + outDelta !== 0,
  }
}

/** What the till should hold after a day's movements and the sale that is being entered. */
export function countCash(rows: readonly LedgerMovement[], draft?: SecondCashDraft) {
  const day = summarizeLedger(rows)
  const { inDelta, outDelta, ...till } = countCashDraftAdjust(day.cashRemaining, day.surplusIn, draft)
  return { ...till, income: sumMoney([day.totalIn, inDelta]), outgo: sumMoney([day.totalOut, -day.collectionOut, outDelta]) }
}
