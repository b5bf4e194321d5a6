import { toAmount } from '#/core/money'

/** The fields of a payment for a product, as they stand in the form: each follows from the other by the bonus per unit. */
type ProductAmounts = { quantity: string; amount: string }

const NEARLY = 0.000001

/** What is no number of at least 0 is not carried over. */
function carry(text: string, result: (value: number) => number): string | undefined {
  if (text.trim() === '') return ''
  const value = Number(text)
  return Number.isFinite(value) && value >= 0 ? String(result(value)) : undefined
}

export function typeQuantity(text: string, rate: number, before: ProductAmounts): ProductAmounts {
  const amount = rate > 0 ? carry(text, (quantity) => Math.round(quantity * rate)) : undefined
  return { quantity: text, amount: amount ?? before.amount }
}

export function typeAmount(text: string, rate: number, before: ProductAmounts): ProductAmounts {
  // Three decimals tell enough: what is payable is found by the amount.
  const quantity = rate > 0 ? carry(text, (amount) => Math.round((1000 * amount) / rate) / 1000) : undefined
  return { amount: text, quantity: quantity ?? before.quantity }
}

const isWhole = (value: number) => Math.abs(value - Math.round(value)) < NEARLY

/** The payable amounts on both sides of one that buys no whole number of units. */
export function nearestAmounts({ amount }: ProductAmounts, rate: number): [below: number, above: number] | undefined {
  const units = toAmount(amount) / rate
  if (!(rate > 0) || amount === '' || isWhole(units)) return undefined
  return [Math.floor(units) * rate, Math.ceil(units) * rate]
}

/** What is paid, or 0 while quantity and amount do not fit together. */
export function payableAmount(fields: ProductAmounts, rate: number): number {
  const [quantity, amount] = [Number(fields.quantity), toAmount(fields.amount)]
  const payable = Math.round(quantity * rate)
  const isSound = rate > 0 && Number.isInteger(quantity) && quantity > 0 && amount > 0
  return isSound && isWhole(amount / rate) && payable === Math.round(amount) ? payable : 0
}
