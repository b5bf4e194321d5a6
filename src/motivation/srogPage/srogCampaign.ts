import type { Database } from '#/core/backend/database'
import { DAY_MS } from '#/core/days'

type Tables = Database['public']['Tables']
/** Goods near their expiry that a branch wants to sell quickly, counted in so'm. */
export type SrogCampaign = Tables['srog_campaigns']['Row']
export type SrogSale = Tables['srog_sales']['Row']

/** Below 0 the time is over. The last day ends with the UTC day. */
export function srogDaysLeft(endDate: string, now: number = Date.now()): number {
  return Math.ceil((Date.parse(endDate) - now) / DAY_MS) + 0 // "+ 0" turns a negative zero into a plain one
}

/** What a sale will bring; the backend books it. */
export const srogBonus = (amount: number, percent: number): number => Math.round((amount * percent) / 100)

/** Per cent of the goods that are sold. When all were moved to another branch nothing is. */
export function srogProgress({ total_amount, remaining_amount }: Pick<SrogCampaign, 'total_amount' | 'remaining_amount'>): number {
  if (total_amount <= 0) return 0
  return Math.min(100, Math.max(0, ((total_amount - remaining_amount) / total_amount) * 100))
}
