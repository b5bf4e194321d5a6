/*
 * Shows the fixed side of a campaign: its picture, its days, the bonus per unit and, once
 * archived, the time of that. A separate badge tells its stored status. Both draw only from the
 * campaign they are given.
 */
import { CalendarDays, Coins } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { formatBonus } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { CampaignDays } from '../campaigns/CampaignDays'
import { MotivationImage } from '../campaigns/MotivationImage'

/**
 * Statuses without an entry, such as `active` and `pending`, get no badge. A new status stays
 * unseen until it is added here.
 */
const STORED_STATUS: Partial<Record<MotivationCampaign['status'], { label: string; tone: Tone }>> = {
  archived: { label: '📦 ARXIVLANGAN', tone: 'neutral' },
  sold_out: { label: '🏁 YAKUNLANGAN', tone: 'gold' },
  payment_pending: { label: "🟠 TO'LOV KUTMOQDA", tone: 'warning' },
}

/**
 * Goes by the `status` column alone; dates, a pause or units left do not change the badge, unlike
 * in `saleState`.
 */
export function StoredStatus({ campaign }: { campaign: MotivationCampaign }) {
  const status = STORED_STATUS[campaign.status]
  return status && <Badge tone={status.tone}>{status.label}</Badge>
}

/** What is sold, how long, and for how much. */
export function CampaignTerms({ campaign }: { campaign: MotivationCampaign }) {
  return (
    <Card className="flex items-center gap-3">
      <MotivationImage stored={campaign.image_url} alt={campaign.medicine_name} className="size-16" />
      <p className="grid min-w-0 gap-1 text-ink-2 *:flex *:items-center *:gap-1.5 [&_svg]:size-4 [&_svg]:shrink-0">
        <span>
          <CalendarDays aria-hidden /> <CampaignDays campaign={campaign} />
        </span>
        <span>
          <Coins aria-hidden /> {formatBonus(campaign.bonus_per_unit)} so'm/dona
        </span>
        {campaign.archived_at && <span>📦 {formatDateTime(campaign.archived_at)}</span>}
      </p>
    </Card>
  )
}
