import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { netBonus, netUnits, rowsBySale } from '../bonusFigures'
import type { MotivationReturn, MotivationSale } from '../campaign'

export type RankedSeller = { employee_id: string; units: number; bonus: number }

type SaleRow = Pick<MotivationSale, 'id' | 'employee_id' | 'quantity' | 'bonus_amount'>
type ReturnRow = Pick<MotivationReturn, 'motivation_sale_id' | 'returned_quantity' | 'returned_bonus'>

/** The highest bonus first. What comes back is taken from who had sold it, whoever took it in. */
export function rankSellers(sales: readonly SaleRow[], returns: readonly ReturnRow[]): RankedSeller[] {
  const bySeller = groupBy(rowsBySale({ sales, returns }), ({ sale }) => sale.employee_id)
  const sellers = [...bySeller].map(([employee_id, own]) => ({
    employee_id,
    units: sumMoney(own.map(netUnits)),
    bonus: sumMoney(own.map(netBonus)),
  }))
  return sellers.sort((one, other) => other.bonus - one.bonus)
}
