import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { netBonus, paidBonus, returnedBonus, returnedUnits, returnRate, unpaidBonus } from '../bonusFigures'
import { CAMPAIGN_STATUS_META, type CampaignDisplayStatus, campaignDisplayStatus, type MotivationCampaign } from '../campaign'
import { rankSellers } from '../campaigns/rankSellers'
import type { BranchBonus } from './campaignQueries'

export type StatusFilter = 'all' | CampaignDisplayStatus

const FILTER_ORDER: CampaignDisplayStatus[] = ['active', 'pending', 'sold_out', 'payment_pending', 'finished', 'paused', 'archived']

export const CAMPAIGN_STATUS_FILTERS: { value: StatusFilter; label: string }[] = [
  { value: 'all', label: 'Hammasi' },
  ...FILTER_ORDER.map((value) => ({ value, label: `${CAMPAIGN_STATUS_META[value].emoji} ${CAMPAIGN_STATUS_META[value].label}` })),
]

/** "All" leaves out the archive, which has a page of its own. */
export function filterCampaigns<Campaign extends MotivationCampaign>(campaigns: readonly Campaign[], filter: StatusFilter, today: DayKey) {
  return campaigns.filter((campaign) => {
    const status = campaignDisplayStatus(campaign, today)
    return filter === 'all' ? status !== 'archived' : status === filter
  })
}

/** Of everything that was read, whatever the list shows of it. */
export function campaignTotals(campaigns: readonly MotivationCampaign[], bonus: BranchBonus, today: DayKey) {
  return {
    active: filterCampaigns(campaigns, 'active', today).length,
    medicines: campaigns.length,
    fund: sumMoney(campaigns.map(({ total_quantity, bonus_per_unit }) => total_quantity * bonus_per_unit)),
    net: netBonus(bonus),
    paid: paidBonus(bonus),
    unpaid: unpaidBonus(bonus),
    returned: returnedBonus(bonus),
    returnedUnits: returnedUnits(bonus),
    returnRate: returnRate(bonus),
  }
}

const TOP_EMPLOYEES = 5

export const campaignTopEmployees = ({ sales, returns }: BranchBonus) =>
  rankSellers(sales, returns)
    .filter(({ bonus }) => bonus > 0)
    .slice(0, TOP_EMPLOYEES)
