/*
 * Two reads for the same branch, campaigns and bonus rows, carry this page. Joined they fill the
 * totals; apart, the campaigns fill the list and the bonus rows fill the leaderboard and the
 * figures on each card, so the list does not wait for the bonus. The status chips filter what was
 * already read, while another branch changes both queries. Creating, editing and transferring
 * happen in dialogs that refresh the motivation queries on success, and other actions on a card go
 * through useCampaignActions, whose question is rendered near the end.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ArrowLeftRight, Plus } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { joinReads } from '#/core/query/joinReads'
import { refreshHeads } from '#/core/query/queryKeys'
import { branchChoices, useBranches, useBranchNames } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button, buttonClasses } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { FilterChips } from '#/core/ui/FilterChips'
import { ListChoice } from '#/core/ui/form/ListChoice'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { Skeleton } from '#/core/ui/Skeleton'
import { Spinner } from '#/core/ui/Spinner'
import { useToday } from '#/core/useToday'
import { rowsBy } from './bonusFigures'
import type { MotivationCampaign } from './campaign'
import { MotivationImage } from './campaigns/MotivationImage'
import { MotivationLeaderboard } from './campaigns/MotivationLeaderboard'
import { syncMotivationStatuses } from './campaigns/syncMotivationStatuses'
import { useReadFailure } from './campaigns/useReadFailure'
import { CampaignCard } from './motivationPage/CampaignCard'
import { CampaignTotals } from './motivationPage/CampaignTotals'
import { branchBonusQuery, campaignsQuery } from './motivationPage/campaignQueries'
import { CAMPAIGN_STATUS_FILTERS, campaignTopEmployees, filterCampaigns, type StatusFilter } from './motivationPage/campaignTotals'
import { CampaignFormDialog } from './motivationPage/form/CampaignFormDialog'
import { useCampaignActions } from './motivationPage/useCampaignActions'
import { CampaignTransferDialog } from './transfer/CampaignTransferDialog'
import { CampaignTransferHistory } from './transfer/CampaignTransferHistory'

/** Directors and managers run the campaigns that reward the staff for selling a medicine. */
export function MotivationPage() {
  const { profile } = useAuth()
  const isDirektor = isDirector(profile?.role)
  // Null for a director, even one whose profile has a branch. The form takes this value as its
  // default branch, so what a director picks in the branch list does not reach the form through
  // it.
  const ownBranch = isDirektor ? null : (profile?.branch_id ?? null)
  const client = useQueryClient()
  const navigate = useNavigate()
  const { data: branches = [] } = useBranches()
  const [chosenBranch, setChosenBranch] = useState('')
  const [status, setStatus] = useState<StatusFilter>('all')
  // Both fields sit in one object so that closing can change open alone and leave the campaign in
  // place for the dialog. Creating replaces the whole object with { open: true }, which drops a
  // campaign left over from an earlier edit; otherwise the form would receive that campaign again.
  const [form, setForm] = useState<{ open: boolean; campaign?: MotivationCampaign }>({ open: false })
  const [isTransferring, setIsTransferring] = useState(false)
  const actions = useCampaignActions()

  // The status filter gets the day along with the rows, because whether a campaign is pending,
  // active or finished can depend on its dates.
  const today = useToday()
  // Both queries take this one value, which keeps totals, list and leaderboard on the same branch.
  // A director's empty choice becomes null; for others chosenBranch is ignored, and the selector
  // that sets it is not drawn.
  const branchId = isDirektor ? chosenBranch || null : ownBranch
  const campaigns = useQuery(campaignsQuery(branchId))
  const bonus = useQuery(branchBonusQuery(branchId))
  useReadFailure(campaigns, bonus)
  // Runs after the first render and not again on later ones, because the dependency list is empty.
  // The queries do not wait for it. An effect may return nothing but a cleanup function, so void
  // discards whatever the call returns.
  useEffect(() => void syncMotivationStatuses(), [])
  // Undefined until the bonus rows are read, which lets a card tell "not known yet" from "nothing
  // sold". If the read brought rows for campaign 'a' only, the card of 'b' gets an empty object,
  // whose sums are all 0; before the read, both cards get undefined.
  const bonusByCampaign = useMemo(() => bonus.data && rowsBy('campaign_id', bonus.data), [bonus.data])

  // Called by the transfer and form dialogs on success. It names the whole area instead of the two
  // queries above, so it need not change when the branch does.
  const refresh = () => refreshHeads(client, 'motivation')
  const branchNames = useBranchNames()

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader
        title="Motivatsiya"
        detail="Dori bonus motivlari"
        action={
          <Button size="small" onClick={() => setForm({ open: true })}>
            <Plus aria-hidden /> Motiv yaratish
          </Button>
        }
      />
      <div className="flex flex-wrap gap-2">
        {isDirektor && (
          <div className="w-full md:w-60">
            <ListChoice aria-label="Filial" value={chosenBranch} onChange={setChosenBranch} options={branchChoices(branches, '')} />
          </div>
        )}
        <Link to="/motivation/archive" className={buttonClasses({ variant: 'outline', size: 'small' }, 'max-md:flex-1')}>
          📦 Arxiv
        </Link>
        <Button variant="outline" size="small" onClick={() => setIsTransferring(true)} className="max-md:flex-1">
          <ArrowLeftRight aria-hidden /> Filialga o'tkazish
        </Button>
      </div>
      <Loaded query={joinReads({ campaigns, bonus })} waiting={<Skeleton className="h-55 rounded-card" />}>
        {(read) => <CampaignTotals {...read} />}
      </Loaded>
      <FilterChips label="Holati" value={status} onChange={setStatus} options={CAMPAIGN_STATUS_FILTERS} />
      <div className={classes('grid min-w-0 grid-cols-1 items-start gap-3 lg:grid-cols-[2fr_1fr]', campaigns.isLoading && 'wait-alone')}>
        <Records
          title="Motivlar"
          end={campaigns.isFetching && <Spinner />}
          query={campaigns}
          rows={campaigns.data && filterCampaigns(campaigns.data, status, today)}
          empty={status === 'all' ? "Hali motivlar yo'q." : "Bu statusda motiv yo'q."}
          start={({ image_url }) => <MotivationImage stored={image_url} className="size-14" />}
          card={(campaign) => (
            <CampaignCard
              campaign={campaign}
              branchName={branchNames.get(campaign.branch_id ?? '')}
              bonus={bonusByCampaign && (bonusByCampaign.get(campaign.id) ?? {})}
              onOpen={() => navigate(`/motivation/${campaign.id}`)}
              onEdit={() => setForm({ open: true, campaign })}
              onAction={(action) => actions.start(campaign, action)}
            />
          )}
        />
        <Loaded query={bonus}>{(rows) => <MotivationLeaderboard rows={campaignTopEmployees(rows)} />}</Loaded>
      </div>
      <CampaignTransferHistory kind="motiv" />
      {actions.question}
      <CampaignTransferDialog open={isTransferring} onOpenChange={setIsTransferring} lockKind="motiv" onTransferred={refresh} />
      <CampaignFormDialog
        {...form}
        onOpenChange={(open) => setForm({ ...form, open })}
        branches={branches}
        defaultBranchId={ownBranch}
        onSaved={refresh}
      />
    </div>
  )
}
