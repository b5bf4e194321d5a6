import { Gift } from 'lucide-react'
import type { ReactNode } from 'react'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { rowsBy } from '../bonusFigures'
import type { MotivationCampaign } from '../campaign'
import { EmployeeCampaignCard } from './EmployeeCampaignCard'
import type { OwnMotivation } from './ownMotivation'

const CARDS_AT_FIRST = 20

type OwnCampaignsProps = {
  rows: OwnMotivation
  onSell: (campaign: MotivationCampaign) => void
  onReturn: (campaign: MotivationCampaign) => void
}

export function OwnCampaigns({ rows, onSell, onReturn }: OwnCampaignsProps) {
  const tallies = rowsBy('campaign_id', rows)
  const { visible, remaining, showMore } = useRenderLimit(rows.campaigns, CARDS_AT_FIRST, '')
  return (
    <Section>
      {rows.campaigns.length === 0 ? (
        <Card>
          <EmptyState title="Hozircha motiv yo'q" icon={Gift} />
        </Card>
      ) : (
        <div className="grid min-w-0 grid-cols-1 gap-3 md:grid-cols-2 xl:grid-cols-3">
          {visible.map((campaign) => (
            <EmployeeCampaignCard
              key={campaign.id}
              campaign={campaign}
              tally={tallies.get(campaign.id) ?? {}}
              onSell={onSell}
              onReturn={onReturn}
            />
          ))}
        </div>
      )}
      <ShowMoreButton remaining={remaining} onClick={showMore} step={CARDS_AT_FIRST} />
    </Section>
  )
}

export function OwnCampaignsWaiting() {
  return (
    <Section>
      <CardSkeletons heights={['h-52', 'h-52']} className="md:grid-cols-2" />
    </Section>
  )
}

function Section({ children }: { children: ReactNode }) {
  return (
    <section className="grid min-w-0 gap-3">
      <h2 className="mt-1 text-lg">Mening motivlarim</h2>
      {children}
    </section>
  )
}
