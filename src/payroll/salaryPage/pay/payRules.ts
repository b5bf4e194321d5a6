import { sumMoney } from '#/core/money'
import { type CycleState, coversWage } from '../../salaryBoard'

/** What the form begins with: what is missing, or all of it once more. */
export const openingAmount = ({ remaining, due }: Pick<CycleState, 'remaining' | 'due'>): string => String(remaining || due || '')

/** In whole thousands. The day's rate has endless decimals, so the so'm are rounded first. */
export const priceOfDays = (dayRate: number, days: number): number => Math.round(Math.round(dayRate * days) / 1000) * 1000

/** A tenth of the wages, and never more than is owed. */
export const suggestDeduction = (amount: number, loan: number): number => Math.min(Math.round(amount / 10), loan)

/** What closes the cycle is its wages, all before that an advance. */
export const paymentTypeOf = ({ paid, due }: Pick<CycleState, 'paid' | 'due'>, amount: number) =>
  coversWage(sumMoney([paid, amount]), due) ? ('oylik' as const) : ('avans' as const)
