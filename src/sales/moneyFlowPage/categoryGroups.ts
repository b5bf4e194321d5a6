import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import type { CashLedgerEntry } from '../secondCash'

const amountsOf = (rows: readonly CashLedgerEntry[], isIncoming: boolean) =>
  sumMoney(rows.filter(({ direction }) => (direction === 'in') === isIncoming).map(({ amount }) => amount))

/** What really moved: hand-overs, cancelled movements and those that cancel them count too. */
export function sumFlow(rows: readonly CashLedgerEntry[]) {
  const [totalIn, totalOut] = [amountsOf(rows, true), amountsOf(rows, false)]
  return { totalIn, totalOut, net: sumMoney([totalIn, -totalOut]) }
}

/** What counts on both sides and comes to nothing: each cancelled movement stands in the month of the one that cancels it. */
export const sumCancelled = (rows: readonly CashLedgerEntry[]): number =>
  sumMoney(rows.filter((row) => row.reversal_of_id).map(({ amount }) => amount))

/** By category, the one that moved most first. A cancelled movement has both directions, and comes to nothing. */
export function groupByCategory(rows: readonly CashLedgerEntry[]) {
  return [...groupBy(rows, ({ category }) => category)]
    .map(([category, ofCategory]) => ({ category, rows: ofCategory, net: sumFlow(ofCategory).net }))
    .sort((a, b) => Math.abs(b.net) - Math.abs(a.net))
}
