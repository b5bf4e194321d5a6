import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { formatMoneyInput } from '#/core/numberFormat'
import type { MotivationPayout, MotivationReturn, MotivationSale } from './campaign'
import { netMotivationBalance } from './motivationBalance'

export type SaleFigures = Pick<MotivationSale, 'quantity' | 'bonus_amount'>
export type ReturnFigures = Pick<MotivationReturn, 'returned_quantity' | 'returned_bonus'>
export type PayoutFigures = Pick<MotivationPayout, 'amount'>

/** What belongs together: the rows of a campaign, an employee or a single sale. */
export type BonusRows<Sale = SaleFigures, Return = ReturnFigures, Payout = PayoutFigures> = {
  sales?: readonly Sale[]
  returns?: readonly Return[]
  /** Without deleted ones. */
  payouts?: readonly Payout[]
}

export const soldUnits = ({ sales = [] }: BonusRows) => sumMoney(sales.map((sale) => sale.quantity))
export const returnedUnits = ({ returns = [] }: BonusRows) => sumMoney(returns.map((entry) => entry.returned_quantity))
export const netUnits = (rows: BonusRows) => soldUnits(rows) - returnedUnits(rows)

export const earnedBonus = ({ sales = [] }: BonusRows) => sumMoney(sales.map((sale) => sale.bonus_amount))
export const returnedBonus = ({ returns = [] }: BonusRows) => sumMoney(returns.map((entry) => entry.returned_bonus))
export const paidBonus = ({ payouts = [] }: BonusRows) => sumMoney(payouts.map((payout) => payout.amount))
export const netBonus = (rows: BonusRows) => netMotivationBalance(earnedBonus(rows), returnedBonus(rows))
/** What is still to be paid. */
export const unpaidBonus = (rows: BonusRows) => netMotivationBalance(earnedBonus(rows), returnedBonus(rows), paidBonus(rows))

type Keyed<Field extends string> = { [Name in Field]: string | null }

/** The rows of each campaign or employee. What has neither, such as a payout without a campaign, belongs to none. */
export function rowsBy<
  Field extends 'campaign_id' | 'employee_id',
  Sale extends SaleFigures & Keyed<Field>,
  Return extends ReturnFigures & Keyed<Field>,
  Payout extends PayoutFigures & Keyed<Field>,
>(field: Field, { sales = [], returns = [], payouts = [] }: BonusRows<Sale, Return, Payout>) {
  const ofSales = groupBy<Sale, string | null>(sales, (row) => row[field])
  const ofReturns = groupBy<Return, string | null>(returns, (row) => row[field])
  const ofPayouts = groupBy<Payout, string | null>(payouts, (row) => row[field])
  const groups = new Map<string, Required<BonusRows<Sale, Return, Payout>>>()
  for (const key of [...ofSales.keys(), ...ofReturns.keys(), ...ofPayouts.keys()]) {
    if (key === null || groups.has(key)) continue
    groups.set(key, { sales: ofSales.get(key) ?? [], returns: ofReturns.get(key) ?? [], payouts: ofPayouts.get(key) ?? [] })
  }
  return groups
}

/** Each sale with what came back of it. A return whose sale is not among them counts nowhere. */
export function rowsBySale<Sale extends SaleFigures & { id: string }, Return extends ReturnFigures & { motivation_sale_id: string }>({
  sales = [],
  returns = [],
}: BonusRows<Sale, Return>) {
  const ofSales = groupBy(returns, (entry) => entry.motivation_sale_id)
  return sales.map((sale) => ({ sale, sales: [sale], returns: ofSales.get(sale.id) ?? [] }))
}

const HIGH_RETURN_RATE = 15

/** Per cent of the sold units that came back. */
export function returnRate(rows: BonusRows): { percent: number; isHigh: boolean } {
  const sold = soldUnits(rows)
  const percent = sold > 0 ? (100 * returnedUnits(rows)) / sold : 0
  return { percent, isHigh: percent >= HIGH_RETURN_RATE }
}

/** With commas, as all pages of this area write sums and counts. What is below 0 keeps its sign. */
export const formatBonus = (value: number): string => (value < 0 ? '-' : '') + formatMoneyInput(value)
