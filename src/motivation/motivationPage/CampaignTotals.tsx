/*
 * Shows the key figures of the listed campaigns as tiles, and below them a notice when the share
 * of returns is high. The figures are computed in one go by `campaignTotals` from the campaigns,
 * the bonus rows and today's date; here they are just laid out and coloured.
 */
import { BadgeDollarSign } from 'lucide-react'
import { Notice } from '#/core/ui/Notice'
import { useToday } from '#/core/useToday'
import { formatBonus } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { MotivationStatTile } from '../campaigns/MotivationStatTile'
import type { BranchBonus } from './campaignQueries'
import { campaignTotals } from './campaignTotals'

/** What the programme costs, and a warning when too much of it comes back. */
export function CampaignTotals({ campaigns, bonus }: { campaigns: readonly MotivationCampaign[]; bonus: BranchBonus }) {
  // Both the tiles and the notice read this one result, so they can't disagree.
  const totals = campaignTotals(campaigns, bonus, useToday())
  // The unpaid and returned tiles take their signal colour above 0 and stay plain otherwise.
  // Whether the rate is high is decided with the totals, not here; the notice rounds it to one
  // decimal, so 12.34 reads 12.3%.
  return (
    <>
      <div className="tiles tiles-3 md:tiles-5">
        <MotivationStatTile label="Faol motivlar" value={totals.active} tone="accent" isLow />
        <MotivationStatTile label="Motiv dorilar" value={totals.medicines} isLow />
        <MotivationStatTile label="Motiv fondi" value={totals.fund} isLow />
        <MotivationStatTile label="Jami bonus (sof)" value={totals.net} tone="accent" isLow />
        <MotivationStatTile label="To'langan" value={totals.paid} tone="ok" isLow />
        <MotivationStatTile
          label="To'lanmagan (qarz)"
          value={totals.unpaid}
          icon={BadgeDollarSign}
          tone={totals.unpaid > 0 ? 'debt' : 'plain'}
          isMain
        />
        <MotivationStatTile label="Qaytarildi" value={totals.returned} tone={totals.returned > 0 ? 'warn' : 'plain'} isLow />
      </div>
      {totals.returnRate.isHigh && (
        <Notice
          tone="warning"
          title={`⚠ Qaytarish darajasi yuqori: ${totals.returnRate.percent.toFixed(1)}% (${formatBonus(totals.returnedUnits)} dona)`}
        />
      )}
    </>
  )
}
