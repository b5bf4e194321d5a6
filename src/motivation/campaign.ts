import type { Database } from '#/core/backend/database'
import type { DayKey } from '#/core/days'
import type { Tone } from '#/core/ui/Badge'

type Tables = Database['public']['Tables']
export type MotivationCampaign = Tables['motivation_campaigns']['Row']
export type MotivationSale = Tables['motivation_sales']['Row']
export type MotivationReturn = Tables['motivation_returns']['Row']
export type MotivationPayout = Tables['motivation_payouts']['Row']

export type CampaignDisplayStatus = 'active' | 'pending' | 'finished' | 'paused' | 'sold_out' | 'payment_pending' | 'archived'

export const CAMPAIGN_STATUS_META: Record<CampaignDisplayStatus, { label: string; emoji: string; tone: Tone }> = {
  active: { label: 'Faol', emoji: '🟢', tone: 'gold' },
  pending: { label: 'Kutilmoqda', emoji: '🟡', tone: 'gold' },
  finished: { label: 'Tugagan', emoji: '🔴', tone: 'destructive' },
  paused: { label: "To'xtatilgan", emoji: '⚫', tone: 'neutral' },
  sold_out: { label: 'Yakunlangan', emoji: '🏁', tone: 'gold' },
  payment_pending: { label: "To'lov kutmoqda", emoji: '🟠', tone: 'warning' },
  archived: { label: 'Arxiv', emoji: '📦', tone: 'neutral' },
}

/** Nothing more can be sold of a campaign that is stored with one of these. */
export const FINISHED_STATUSES = ['sold_out', 'payment_pending', 'archived'] as const

/** By the stored status; a campaign whose last unit was sold a moment ago may not have it yet. */
export const isFinished = ({ status }: { status: string }): boolean => (FINISHED_STATUSES as readonly string[]).includes(status)

type StatusFields = Pick<MotivationCampaign, 'paused_at' | 'remaining_quantity' | 'start_date' | 'end_date'> & { status: string | null }

/** What every screen calls the state of a campaign today; the stored status follows later. */
export function campaignDisplayStatus(campaign: StatusFields, today: DayKey): CampaignDisplayStatus {
  const stored = (campaign.status ?? '').trim().toLowerCase()
  if (stored === 'archived' || stored === 'payment_pending' || stored === 'sold_out') return stored
  if (campaign.paused_at) return 'paused'
  if (Number(campaign.remaining_quantity) <= 0) return 'sold_out'
  if (today < campaign.start_date) return 'pending'
  return today > campaign.end_date ? 'finished' : 'active'
}
