import type { DayKey } from '#/core/days'
import { type BonusRows, netBonus, netUnits, paidBonus, returnedUnits, rowsBySale } from '../bonusFigures'
import { isFinished, type MotivationCampaign, type MotivationReturn, type MotivationSale } from '../campaign'

/** What the employee has sold, returned and been paid in one campaign. */
export type EmployeeCampaignTally = BonusRows

/** `none`: nothing was earned, so nothing is awaited. */
export type CampaignPayState = 'none' | 'unpaid' | 'partial' | 'paid'

export function campaignPayState(tally: EmployeeCampaignTally): CampaignPayState {
  const [earned, paid] = [netBonus(tally), paidBonus(tally)]
  if (earned <= 0) return 'none'
  if (paid <= 0) return 'unpaid'
  return paid >= earned ? 'paid' : 'partial'
}

type SaleFields = 'status' | 'remaining_quantity' | 'paused_at' | 'start_date' | 'end_date'

/** `over` lies between: no unit can be sold today, and some are left. The backend decides whose branch may sell. */
export function saleState(campaign: Pick<MotivationCampaign, SaleFields>, today: DayKey): 'on sale' | 'over' | 'finished' {
  if (isFinished(campaign) || campaign.remaining_quantity <= 0) return 'finished'
  return !campaign.paused_at && campaign.start_date <= today && today <= campaign.end_date ? 'on sale' : 'over'
}

type OwnRows = { sales: readonly MotivationSale[]; returns: readonly MotivationReturn[] }

/** What was earned in the month of this day, less what came back in it, also of earlier sales. */
export function bonusOfMonth({ sales, returns }: OwnRows, today: DayKey): number {
  const isInMonth = ({ sana }: { sana: DayKey | null }) => sana?.startsWith(today.slice(0, 7)) === true
  return netBonus({ sales: sales.filter(isInMonth), returns: returns.filter(isInMonth) })
}

/** Sales of which some units can still come back, with the bonus that is left of them. */
export const returnableSales = (rows: OwnRows) =>
  rowsBySale(rows)
    .filter((own) => netUnits(own) > 0)
    .map((own) => ({ ...own.sale, already_returned: returnedUnits(own), returnable: netUnits(own), net_bonus: netBonus(own) }))
export type ReturnableSale = ReturnType<typeof returnableSales>[number]
