import { PackageX } from 'lucide-react'
import { useState } from 'react'
import type { NamesById } from '#/core/query/referenceData'
import { Card } from '#/core/ui/Card'
import { EmptyState } from '#/core/ui/EmptyState'
import { FilterChips } from '#/core/ui/FilterChips'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { SrogCampaignCard } from './SrogCampaignCard'
import type { SrogCampaign } from './srogCampaign'
import { maySell, type SrogViewer } from './srogFigures'

type StatusTab = 'active' | 'completed' | 'all'

const STATUS_TABS: { value: StatusTab; label: string }[] = [
  { value: 'active', label: 'Faol' },
  { value: 'completed', label: 'Bajarilgan' },
  { value: 'all', label: 'Hammasi' },
]

const CARDS_AT_FIRST = 20

type SrogCampaignsProps = {
  campaigns: readonly SrogCampaign[]
  branchNames: NamesById
  viewer: SrogViewer
  onSell: (campaign: SrogCampaign) => void
}

export function SrogCampaigns({ campaigns, branchNames, viewer, onSell }: SrogCampaignsProps) {
  const [tab, setTab] = useState<StatusTab>('active')
  const shown = campaigns.filter(({ status }) => tab === 'all' || status === tab)
  const { visible, remaining, showMore } = useRenderLimit(shown, CARDS_AT_FIRST, tab)
  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <FilterChips label="Holati" value={tab} onChange={setTab} options={STATUS_TABS} />
      {shown.length === 0 ? (
        <Card>
          <EmptyState title="Hozircha kampaniya yo'q" icon={PackageX} />
        </Card>
      ) : (
        <div className="grid grid-cols-1 gap-3 md:grid-cols-2 xl:grid-cols-3">
          {visible.map((campaign) => (
            <SrogCampaignCard
              key={campaign.id}
              campaign={campaign}
              branchName={branchNames.get(campaign.branch_id)}
              onSell={maySell(campaign, viewer) ? () => onSell(campaign) : undefined}
            />
          ))}
        </div>
      )}
      <ShowMoreButton remaining={remaining} onClick={showMore} step={CARDS_AT_FIRST} />
    </div>
  )
}
