/*
 * Draws one archived campaign as a card: a payment badge, the name that opens it, its branch and
 * days, and four figures of units and bonus. All amounts are worked out from the rows in
 * `campaign.bonus`, so the card fetches nothing itself.
 */
import { formatDateTime } from '#/core/days'
import { Badge } from '#/core/ui/Badge'
import { Figure } from '#/core/ui/Figure'
import { RowName } from '#/core/ui/RowName'
import { formatBonus, netBonus, netUnits, paidBonus, unpaidBonus } from '../bonusFigures'
import { CampaignDays } from '../campaigns/CampaignDays'
import type { ArchivedCampaign } from './archiveQueries'
import { paymentBadge } from './paymentState'

/**
 * Without a `branchName` the card leaves that line out.
 */
type ArchiveCardProps = { campaign: ArchivedCampaign; branchName: string | undefined; onOpen: () => void }

/** One finished campaign with what it has brought. */
export function ArchiveCard({ campaign, branchName, onOpen }: ArchiveCardProps) {
  const { bonus } = campaign
  // Taken over all rows of the campaign together, while the badge below goes by each seller on his
  // own. The two answer different questions and need not move together.
  const unpaid = unpaidBonus(bonus)
  const payment = paymentBadge(bonus)
  return (
    <>
      <p className="mb-1 flex flex-wrap gap-1.5">
        <Badge>📦 ARXIV</Badge>
        <Badge tone={payment.tone}>{payment.label}</Badge>
      </p>
      <RowName onOpen={onOpen}>{campaign.medicine_name}</RowName>
      {branchName && <p className="text-ink-3 text-sm wrap-anywhere">{branchName}</p>}
      <p className="text-ink-3 text-sm">
        <CampaignDays campaign={campaign} />
      </p>
      <dl className="my-2 grid grid-cols-2 gap-x-4 gap-y-1 sm:grid-cols-4">
        <ArchiveFigure label="Sotildi" value={netUnits(bonus)} />
        <ArchiveFigure label="Bonus" value={netBonus(bonus)} className="text-gold-ink" />
        <ArchiveFigure label="To'landi" value={paidBonus(bonus)} className="text-success" />
        <ArchiveFigure label="Qoldi" value={unpaid} className={unpaid > 0 ? 'text-warning' : undefined} />
      </dl>
      {campaign.archived_at && <p className="text-ink-3 text-sm">📦 {formatDateTime(campaign.archived_at)}</p>}
    </>
  )
}

/**
 * Every value goes through `formatBonus`, the count of sold units as well as the amounts of money.
 * Without a `className` the figure keeps its usual colour, as the unpaid one does when nothing is
 * left.
 */
function ArchiveFigure({ label, value, className }: { label: string; value: number; className?: string }) {
  return (
    <div className="min-w-0">
      <dt className="text-ink-3 text-xs">{label}</dt>
      <dd>
        <Figure value={formatBonus(value)} size="row" className={className} />
      </dd>
    </div>
  )
}
