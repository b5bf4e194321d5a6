/*
 * Shows how far a campaign has come: units sold less returned, units returned, units left and the
 * net bonus, with a progress bar below. A notice appears between them when `returnRate` calls the
 * share of returns high; the limit is set there, not here.
 */
import { Gift, Package, ShoppingBag, Undo2 } from 'lucide-react'
import { Card } from '#/core/ui/Card'
import { Notice } from '#/core/ui/Notice'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { type BonusRows, netBonus, netUnits, returnedUnits, returnRate } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { MotivationStatTile } from '../campaigns/MotivationStatTile'

/**
 * Sold, returned and bonus are worked out from `rows`, while the units left are taken from the
 * campaign as stored and not calculated from the others.
 */
export function CampaignFigures({ campaign, rows }: { campaign: MotivationCampaign; rows: BonusRows }) {
  const sold = netUnits(rows)
  const returned = returnedUnits(rows)
  const rate = returnRate(rows)
  const total = campaign.total_quantity
  // 30 sold of 40 give 75. A total of 0 would divide by zero and gives 0 instead, and more sold
  // than planned stops at 100.
  const progress = total > 0 ? Math.min(100, (100 * sold) / total) : 0
  return (
    <>
      <div className="tiles md:tiles-4">
        <MotivationStatTile label="Sotildi (sof)" value={sold} icon={ShoppingBag} />
        <MotivationStatTile label="Qaytarildi" value={returned} icon={Undo2} tone={returned > 0 ? 'warn' : 'plain'} />
        <MotivationStatTile label="Qoldi" value={campaign.remaining_quantity} icon={Package} />
        <MotivationStatTile label="Bonus (sof)" value={netBonus(rows)} icon={Gift} tone="accent" />
      </div>
      {rate.isHigh && (
        <Notice
          tone="warning"
          title={
            <span className="font-normal">
              ⚠ Bonus dorisi qaytarishi yuqori: <strong>{rate.percent.toFixed(1)}%</strong>
            </span>
          }
        />
      )}
      <Card>
        <p className="mb-1.5 flex justify-between gap-3">
          <span className="text-ink-2">Progress</span>
          <span className="font-semibold">{progress.toFixed(1)}%</span>
        </p>
        <ProgressBar percent={progress} />
      </Card>
    </>
  )
}
