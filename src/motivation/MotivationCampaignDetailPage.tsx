/*
 * Reads a campaign by the id in the route, then its sales and returns, and draws the sections from
 * those two results. The second read waits for the first, so an id that finds nothing ends in the
 * not-found text without asking for any history. Changes in four tables, narrowed to this
 * campaign, are followed while the page is open. CampaignSections gets both results once they are
 * there and hands the same history to the figures, panels and lists.
 */
import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { useParams } from 'react-router'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { FiguresSkeleton } from '#/core/ui/FiguresSkeleton'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { returnedUnits } from './bonusFigures'
import type { MotivationCampaign, MotivationReturn, MotivationSale } from './campaign'
import { MotivationLeaderboard } from './campaigns/MotivationLeaderboard'
import { rankSellers } from './campaigns/rankSellers'
import { useReadFailure } from './campaigns/useReadFailure'
import { CampaignActions } from './motivationCampaignDetailPage/CampaignActions'
import { CampaignFigures } from './motivationCampaignDetailPage/CampaignFigures'
import { CampaignTerms, StoredStatus } from './motivationCampaignDetailPage/CampaignTerms'
import { CampaignTimeline } from './motivationCampaignDetailPage/CampaignTimeline'
import { dailyPoints } from './motivationCampaignDetailPage/campaignHistory'
import { DailyMovement } from './motivationCampaignDetailPage/DailyMovement'
import { campaignQuery, campaignSalesQuery } from './motivationCampaignDetailPage/detailQueries'
import { CampaignPayoutsPanel } from './motivationCampaignDetailPage/payouts/CampaignPayoutsPanel'
import { ReturnHistory } from './motivationCampaignDetailPage/ReturnHistory'
import { SaleHistory } from './motivationCampaignDetailPage/SaleHistory'
import { SerialGridPanel } from './motivationCampaignDetailPage/serials/SerialGridPanel'

/** One campaign: who sold what, what they are owed, and every unit by its number. */
export function MotivationCampaignDetailPage() {
  // A route parameter may be undefined by its type; the empty fallback keeps the id a string for
  // the queries and filters below.
  const { id = '' } = useParams()
  const campaign = useQuery(campaignQuery(id))
  // The campaign is undefined while it loads and falsy when none was found, and in both cases this
  // query stays idle. Its Loaded sits inside the found branch, so a query that never starts leaves
  // no skeleton behind.
  const rows = useQuery({ ...campaignSalesQuery(id), enabled: Boolean(campaign.data) })
  useReadFailure(campaign, rows)
  // Sales, payouts and refused attempts on other phones. Units that are moved away have left the feed of the campaign's units.
  const feed = { filter: `campaign_id=eq.${id}` }
  // The campaign's own row is matched by id, whereas the three tables after it refer to the
  // campaign through campaign_id and share one filter.
  useRealtimeTable('motivation_campaigns', [['motivation']], { filter: `id=eq.${id}` })
  useRealtimeTable('motivation_payouts', [['motivation']], feed)
  useRealtimeTable('motivation_serials', [['motivation']], feed)
  useRealtimeTable('motivation_fraud_attempts', [['motivation']], feed)

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title={campaign.data?.medicine_name ?? 'Motiv'}
        detail={campaign.data && <StoredStatus campaign={campaign.data} />}
        onBack="/motivation"
      />
      <Loaded query={campaign} waiting={<FiguresSkeleton />}>
        {(found) =>
          found ? (
            <>
              <CampaignTerms campaign={found} />
              <CampaignActions campaign={found} />
              <Loaded query={rows} waiting={<FiguresSkeleton />}>
                {(history) => <CampaignSections campaign={found} history={history} />}
              </Loaded>
            </>
          ) : (
            <p className="py-10 text-center text-ink-3">Motiv topilmadi</p>
          )
        }
      </Loaded>
    </div>
  )
}

/**
 * Payouts are not part of this history. Passing it to unpaidBonus would count nothing as paid, so
 * whatever needs the paid sums has to get them elsewhere.
 */
type CampaignSectionsProps = { campaign: MotivationCampaign; history: { sales: MotivationSale[]; returns: MotivationReturn[] } }

/**
 * A component of its own because it calls useMemo: a hook may not be called inside the callback
 * given to Loaded, which runs only under some conditions.
 */
function CampaignSections({ campaign, history }: CampaignSectionsProps) {
  const { sales, returns } = history
  // Ranked again only when one of the two arrays is replaced. The leaderboard then leaves out a
  // seller whose units and bonus are both 0 or less; one with 0 units but some bonus left stays on
  // it.
  const sellers = useMemo(() => rankSellers(sales, returns), [sales, returns])
  return (
    <>
      <CampaignFigures campaign={campaign} rows={history} />
      <div className="grid min-w-0 grid-cols-1 items-start gap-3 lg:grid-cols-2">
        <DailyMovement points={dailyPoints(history)} />
        <MotivationLeaderboard title="🏆 Leaderboard (sof)" rows={sellers.filter(({ units, bonus }) => units > 0 || bonus > 0)} />
      </div>
      <CampaignPayoutsPanel campaign={campaign} {...history} />
      <SerialGridPanel campaign={campaign} returnedCount={returnedUnits(history)} />
      <SaleHistory medicineName={campaign.medicine_name} rows={history} />
      <ReturnHistory returns={returns} />
      {campaign.status === 'archived' && <CampaignTimeline {...history} archivedAt={campaign.archived_at} />}
    </>
  )
}
