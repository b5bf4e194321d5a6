import { sumMoney } from '#/core/money'
import type { CashLedgerBalance } from '../secondCash'

/** As the analytics of payment channels name them; the column is also the `payment_type` of a hand-over. */
export const collectionMoneyTypes = [
  { key: 'naqd', column: 'naxt', label: 'Bank naqt puli', color: '#f59e0b' },
  { key: 'click', column: 'click', label: 'Click', color: '#8b5cf6' },
  { key: 'qora_kassa', column: 'qora_kassa', label: 'Qora kassa', color: '#94a3b8' },
  { key: 'uyga_pul', column: 'uyga_pul', label: 'Uyga', color: '#f43f5e' },
  { key: 'ortiqcha_summa', column: 'ortiqcha_summa', label: 'Ortiqcha summa', color: '#14b8a6' },
] as const

type CollectionMoneyType = (typeof collectionMoneyTypes)[number]
export type CollectionMoneyKey = CollectionMoneyType['key']
export type CollectionStatus = { expected: number; handedOver: number; remaining: number; share: number }

type Sale = { naxt: number; click: number; qora_kassa: number }
type HandedOver = { payment_type: string; amount: number }
type Balance = Pick<CashLedgerBalance, 'till' | 'surplus_balance' | 'closed_surplus'>

function toStatus(expected: number, handedOver: number): CollectionStatus {
  return {
    expected,
    handedOver,
    remaining: Math.max(0, sumMoney([expected, -handedOver])),
    share: expected > 0 ? Math.min(100, (handedOver / expected) * 100) : 0,
  }
}

/** Second cash and surplus lie in one till, and no branch's till fills that of another. */
function splitTill({ till, surplus_balance, closed_surplus }: Balance) {
  const held = Math.max(0, till)
  const surplus = Math.min(held, Math.max(0, sumMoney([surplus_balance, -closed_surplus])))
  return { uyga_pul: sumMoney([held, -surplus]), ortiqcha_summa: surplus }
}

/** The takings are what was to be handed over; of second cash and surplus it is what the till still holds, and what has gone. */
export function collectionStatusOf(
  { key, column }: CollectionMoneyType,
  sales: readonly Sale[],
  collections: readonly HandedOver[],
  balances: readonly Balance[],
): CollectionStatus {
  const handedOver = sumMoney(collections.filter(({ payment_type }) => payment_type === column).map(({ amount }) => amount))
  if (key === 'uyga_pul' || key === 'ortiqcha_summa') {
    return toStatus(sumMoney([...balances.map((balance) => splitTill(balance)[key]), handedOver]), handedOver)
  }
  return toStatus(sumMoney(sales.map((sale) => sale[column as keyof Sale])), handedOver)
}

/** What is left is that of the totals: one kind of money that was handed over in excess makes up for another. */
export function sumStatuses(statuses: readonly CollectionStatus[]): CollectionStatus {
  return toStatus(sumMoney(statuses.map(({ expected }) => expected)), sumMoney(statuses.map(({ handedOver }) => handedOver)))
}
