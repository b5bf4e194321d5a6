import { Undo2 } from 'lucide-react'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { useToday } from '#/core/useToday'
import { formatBonus, netBonus, netUnits, paidBonus, unpaidBonus } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { MotivationImage } from '../campaigns/MotivationImage'
import { MotivFigure } from './MotivFigure'
import { type CampaignPayState, campaignPayState, type EmployeeCampaignTally, saleState } from './ownFigures'

const PAY_STATES: Record<CampaignPayState, { label?: string; tone?: Tone; border?: string }> = {
  none: {},
  unpaid: { label: "🔴 To'lanmagan", tone: 'destructive', border: 'border-destructive/50' },
  partial: { label: "🟡 Qisman to'langan", tone: 'gold', border: 'border-gold' },
  paid: { label: "✅ To'liq to'langan", tone: 'success', border: 'border-success/50' },
}

type EmployeeCampaignCardProps = {
  campaign: MotivationCampaign
  tally: EmployeeCampaignTally
  onSell: (campaign: MotivationCampaign) => void
  onReturn: (campaign: MotivationCampaign) => void
}

/** One campaign with what the employee has of it. */
export function EmployeeCampaignCard({ campaign, tally, onSell, onReturn }: EmployeeCampaignCardProps) {
  const state = saleState(campaign, useToday())
  const pay = PAY_STATES[campaignPayState(tally)]
  const unpaid = unpaidBonus(tally)
  const { total_quantity: total, remaining_quantity: remaining } = campaign
  return (
    <Card role="group" aria-label={campaign.medicine_name} className={classes('@container flex flex-col gap-3', pay.border)}>
      <div className="flex items-start gap-3">
        <MotivationImage stored={campaign.image_url} className="size-14" />
        <div className="min-w-0 flex-1">
          <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
            <h3 className="min-w-0 text-base wrap-anywhere">{campaign.medicine_name}</h3>
            {state === 'finished' && <Badge>📦 Arxiv</Badge>}
            {state === 'over' && <Badge>Tugagan</Badge>}
          </div>
          <p className="font-semibold text-gold-ink">{formatBonus(campaign.bonus_per_unit)} so'm/dona</p>
          {pay.label && (
            <Badge tone={pay.tone} className="mt-1">
              {pay.label}
            </Badge>
          )}
        </div>
      </div>
      <dl className="grid grid-cols-2 gap-x-3 gap-y-2 @min-[17.5rem]:grid-cols-4">
        <MotivFigure label="Sotdi" value={formatBonus(netUnits(tally))} />
        <MotivFigure label="Ishladi" value={formatBonus(netBonus(tally))} accent />
        <MotivFigure label="To'landi" value={formatBonus(paidBonus(tally))} ok />
        <MotivFigure label="Qoldi" value={formatBonus(unpaid)} warn={unpaid > 0} />
      </dl>
      <ProgressBar percent={total > 0 ? (100 * (total - remaining)) / total : 0} />
      {state === 'finished' && <p className="rounded-field bg-gold-soft px-3 py-2.5 text-center text-gold-ink">🏆 Bu motiv yakunlangan</p>}
      <div className="mt-auto flex flex-wrap-reverse gap-2 empty:hidden *:flex-auto *:px-3">
        {netUnits(tally) > 0 && (
          <Button variant="outline" onClick={() => onReturn(campaign)}>
            <Undo2 aria-hidden /> Motivni qaytarish
          </Button>
        )}
        {state === 'on sale' && <Button onClick={() => onSell(campaign)}>Sotish</Button>}
      </div>
    </Card>
  )
}
