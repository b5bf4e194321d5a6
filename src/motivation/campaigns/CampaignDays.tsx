import type { MotivationCampaign } from '../campaign'

/** The first and the last day on which it sells; a line breaks between them only. */
export function CampaignDays({ campaign }: { campaign: Pick<MotivationCampaign, 'start_date' | 'end_date'> }) {
  return (
    <span>
      <span className="whitespace-nowrap">{campaign.start_date} →</span> <span className="whitespace-nowrap">{campaign.end_date}</span>
    </span>
  )
}
