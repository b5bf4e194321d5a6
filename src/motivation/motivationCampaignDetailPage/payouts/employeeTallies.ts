import { type BonusRows, earnedBonus, netUnits, paidBonus, returnedBonus, returnedUnits, rowsBy, unpaidBonus } from '../../bonusFigures'
import type { MotivationPayout, MotivationReturn, MotivationSale } from '../../campaign'

/** What a campaign has brought one employee. */
export type EmployeeBonusTally = {
  employee_id: string
  /** Sold units less those that came back. */
  units: number
  returned_qty: number
  earned: number
  returned: number
  paid: number
  /** Still owed to him; below 0 he got too much. */
  balance: number
}

/** Everybody with a sale, a return or a payout; who is owed most comes first. */
export function employeeTallies(rows: BonusRows<MotivationSale, MotivationReturn, MotivationPayout>): EmployeeBonusTally[] {
  const tallies = [...rowsBy('employee_id', rows)].map(([employee_id, own]) => ({
    employee_id,
    units: netUnits(own),
    returned_qty: returnedUnits(own),
    earned: earnedBonus(own),
    returned: returnedBonus(own),
    paid: paidBonus(own),
    balance: unpaidBonus(own),
  }))
  return tallies.sort((one, other) => other.balance - one.balance)
}
