/*
 * Draws one campaign of the list with its status, units sold and left, bonus paid against earned,
 * and a menu of actions. The figures come from two sources: the campaign row, which is there at
 * once, and the bonus rows, which may arrive later. Until then the card leaves out or marks what
 * it can't know yet. It changes nothing itself; opening, editing and status changes go to the
 * caller's callbacks.
 */
import { Archive, EllipsisVertical, Flag, Pause, Pencil, Play } from 'lucide-react'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Menu, MenuContent, MenuItem, MenuTrigger } from '#/core/ui/Menu'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { RowName } from '#/core/ui/RowName'
import { useToday } from '#/core/useToday'
import { type BonusRows, formatBonus, netBonus, netUnits, paidBonus } from '../bonusFigures'
import { CAMPAIGN_STATUS_META, campaignDisplayStatus, isFinished, type MotivationCampaign } from '../campaign'
import { CampaignDays } from '../campaigns/CampaignDays'
import type { StatusAction } from '../campaigns/changeCampaignStatus'

type CampaignCardProps = {
  campaign: MotivationCampaign
  /**
   * Undefined leaves the branch out of both the card and the menu's label.
   */
  branchName: string | undefined
  /** Its sales, returns and payouts; nothing while they are being read. */
  bonus: BonusRows | undefined
  onOpen: () => void
  onEdit: () => void
  /**
   * Gets `pause`, `resume`, `finish` or `archive`; editing has its own callback.
   */
  onAction: (action: StatusAction) => void
}

/** One campaign in the list. */
export function CampaignCard({ campaign, branchName, bonus, onOpen, onEdit, onAction }: CampaignCardProps) {
  const { emoji, label, tone } = CAMPAIGN_STATUS_META[campaignDisplayStatus(campaign, useToday())]
  // A campaign still running takes what was sold from its own row: 100 in total with 30 left makes
  // 70, and never less than 0. A finished one counts its sales less the returns, which is
  // undefined until the bonus rows are there and shows as dots.
  const { total_quantity: total, remaining_quantity: remaining } = campaign
  // An early end leaves nothing to sell, so what is missing was not sold.
  const sold = isFinished(campaign) ? bonus && netUnits(bonus) : Math.max(0, total - remaining)
  // While the rows are being read this is 0, which hides the payout part. The same condition keeps
  // the bar from dividing by 0.
  const earned = bonus ? netBonus(bonus) : 0
  const paid = bonus ? paidBonus(bonus) : 0
  // The first bar stays at 0 for a campaign without units and while the sold units are unknown.
  // The second shows paid against earned: 30,000 of 120,000 fill 25 percent.
  return (
    <>
      <div className="flex items-start gap-2">
        <div className="min-w-0 flex-1">
          <p className="mb-1">
            <Badge tone={tone}>
              {emoji} {label}
            </Badge>
          </p>
          <RowName onOpen={onOpen}>{campaign.medicine_name}</RowName>
          {branchName && <p className="text-ink-3 text-sm wrap-anywhere">{branchName}</p>}
        </div>
        <CampaignMenu campaign={campaign} branchName={branchName} onEdit={onEdit} onAction={onAction} />
      </div>
      <p className="font-semibold text-gold-ink">{formatBonus(campaign.bonus_per_unit)} so'm / dona</p>
      <p className="mt-1.5 mb-1 flex flex-wrap justify-between gap-x-3">
        <span>Sotildi: {sold === undefined ? '…' : formatBonus(sold)}</span>
        <span>Qoldi: {formatBonus(remaining)}</span>
      </p>
      <ProgressBar percent={total > 0 ? (100 * (sold ?? 0)) / total : 0} />
      {earned > 0 && (
        <>
          <p className="mt-2 mb-1 flex flex-wrap gap-x-1">
            <span>To'lov: {formatBonus(paid)}</span>
            <span className="text-ink-3">/ {formatBonus(earned)}</span>
          </p>
          <ProgressBar percent={(100 * paid) / earned} color="success" />
        </>
      )}
      <p className="mt-2 text-ink-3 text-sm">
        <CampaignDays campaign={campaign} />
      </p>
    </>
  )
}

/** Above the row, which is a button itself. */
function CampaignMenu({ campaign, branchName, onEdit, onAction }: Omit<CampaignCardProps, 'bonus' | 'onOpen'>) {
  // The label for screen readers names the campaign, so that the menus in a list can be told
  // apart. Without a branch the comma goes too.
  const name = [campaign.medicine_name, branchName].filter(Boolean).join(', ')
  // `paused_at` decides between pausing and resuming, not the status on the badge. Finishing
  // disappears once the campaign is finished, while editing and archiving stay.
  return (
    <Menu>
      <MenuTrigger asChild>
        <Button variant="link" size="icon" aria-label={`${name}: amallar`} className="z-10 -mt-2 -mr-3 text-ink-3">
          <EllipsisVertical aria-hidden />
        </Button>
      </MenuTrigger>
      <MenuContent align="end">
        <MenuItem onSelect={onEdit}>
          <Pencil aria-hidden /> Tahrirlash
        </MenuItem>
        {campaign.paused_at ? (
          <MenuItem onSelect={() => onAction('resume')}>
            <Play aria-hidden /> Davom ettirish
          </MenuItem>
        ) : (
          <MenuItem onSelect={() => onAction('pause')}>
            <Pause aria-hidden /> To'xtatish
          </MenuItem>
        )}
        {!isFinished(campaign) && (
          <MenuItem onSelect={() => onAction('finish')}>
            <Flag aria-hidden /> Yakunlash
          </MenuItem>
        )}
        <MenuItem onSelect={() => onAction('archive')}>
          <Archive aria-hidden /> Arxivlash
        </MenuItem>
      </MenuContent>
    </Menu>
  )
}
