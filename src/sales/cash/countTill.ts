import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { type CashLedgerEntry, countCash, type SecondCashDraft, summarizeLedger } from '../secondCash'
import { countsFor, expenseMovement, type WaitingExpense } from './waitingExpenses'
import { type WaitingSale, waitingMovements } from './waitingSales'

export type TillRecords = {
  day: DayKey
  /** The day's movements. */
  booked: readonly CashLedgerEntry[]
  /** What lies in the till besides the day's own money; what was handed over is gone from it. */
  otherDays: number
  /** What the branch has entered on this phone, and the backend has not taken yet. */
  sales: readonly WaitingSale[]
  expenses: readonly WaitingExpense[]
  /** The amounts of a sale that is being entered. */
  draft?: SecondCashDraft
}

/** What should lie in a branch's drawer now, and what the day has moved of it. */
export function countTill({ day, booked, otherDays, sales, expenses, draft }: TillRecords) {
  const sale = sales.find(({ row }) => row.sana === day)
  const ofSale = sale ? waitingMovements(sale, booked) : []
  const isOfDay = countsFor(day, booked, sale)
  const ofDay = expenses.filter(isOfDay).map(expenseMovement)
  const ofOtherDays = [
    ...sales.flatMap((other) => (other === sale ? [] : waitingMovements(other, [], other.isSaleStored))),
    ...expenses.filter((expense) => !isOfDay(expense)).map(expenseMovement),
  ]
  // A sale that is being saved stands in the form too, and a day takes only one.
  const counted = countCash([...booked, ...ofSale, ...ofDay], sale ? undefined : draft)
  return {
    ...counted,
    till: sumMoney([counted.balance, otherDays, countCash(ofOtherDays).balance]),
    handedOver: summarizeLedger(booked).collectionOut,
    hasUnsentSale: ofSale.length > 0 || sales.some((other) => other !== sale),
  }
}
