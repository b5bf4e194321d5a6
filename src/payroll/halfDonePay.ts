import { takeBackBonuses } from './bonuses/giveBonus'
import { finishSalaries } from './salaryPage/pay/paySalary'

/** What an earlier run of the application has left of wages and bonuses. */
export async function settleHalfDonePay(): Promise<void> {
  await Promise.all([finishSalaries(), takeBackBonuses()])
}
