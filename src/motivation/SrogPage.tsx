/*
 * Campaigns and sales are read as two lists, joined into one result and narrowed in memory by the
 * filters and by who is looking. The narrowed view feeds the tiles, the tabs and the CSV export,
 * while the full lists still serve the names, the sale dialog and the choices of the filter panel.
 * Managers and directors also get the actions, the filters and the transfer history; deleting a
 * sale and the top tiles are for directors. Sales, deletions, new campaigns and transfers end in
 * the same refresh of both lists.
 */
import { useQuery, useQueryClient } from '@tanstack/react-query'
import { ArrowLeftRight, FileDown, Plus } from 'lucide-react'
import { useState } from 'react'
import { useExport } from '#/core/files/useExport'
import { joinReads } from '#/core/query/joinReads'
import { useBranches, useBranchNames, useStaffNames } from '#/core/query/referenceData'
import { invalidateKeys } from '#/core/query/tableKeys'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isDirector, isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { ActionRow } from '#/core/ui/ActionRow'
import { Loaded } from '#/core/ui/Loaded'
import { PageHeader } from '#/core/ui/PageHeader'
import { TabPanel, Tabs } from '#/core/ui/Tabs'
import { TileSkeletons } from '#/core/ui/TileSkeletons'
import { Waiting } from '#/core/ui/Waiting'
import { NewSrogDialog } from './srogPage/NewSrogDialog'
import { SrogCampaigns } from './srogPage/SrogCampaigns'
import { SrogFilterPanel } from './srogPage/SrogFilterPanel'
import { SrogHistory } from './srogPage/SrogHistory'
import { SrogRanking } from './srogPage/SrogRanking'
import { SrogSaleDialog } from './srogPage/SrogSaleDialog'
import { SrogTiles, SrogTopTiles } from './srogPage/SrogTiles'
import { srogCampaignsQuery, srogSalesQuery } from './srogPage/srogData'
import { campaignsInView, noSrogFilters, type SrogViewer, salesInView } from './srogPage/srogFigures'
import { CampaignTransferDialog } from './transfer/CampaignTransferDialog'
import { CampaignTransferHistory } from './transfer/CampaignTransferHistory'

/**
 * The dynamic import fetches the export code when this function is called and not with the page. A
 * static import of the same module at the top would undo that.
 */
const loadExport = async () => (await import('./srogPage/exportSrogSalesCsv')).exportSrogSalesCsv

type SrogTab = 'campaigns' | 'ranking' | 'history'

/**
 * Each value needs a TabPanel with the same value further down. The type catches a misspelt value,
 * but not a tab that was left out of this list.
 */
const TABS: { value: SrogTab; label: string }[] = [
  { value: 'campaigns', label: 'Kampaniyalar' },
  { value: 'ranking', label: 'Reyting' },
  { value: 'history', label: 'Tarix' },
]

/** Goods near their expiry: staff earn a bonus for selling them quickly. */
export function SrogPage() {
  const { profile } = useAuth()
  // The query, the filters and the rights below all go by this one object. Before the profile is
  // there the role is undefined and both ids are null.
  const viewer: SrogViewer = { role: profile?.role, branchId: profile?.branch_id ?? null, userId: profile?.user_id ?? null }
  const isLeader = isManagerOrDirector(viewer.role)
  const client = useQueryClient()
  // The panel that changes these is drawn for managers and directors only. For other staff they
  // keep their starting value, so only the viewer makes a difference to what is shown.
  const [filters, setFilters] = useState(noSrogFilters)
  const [tab, setTab] = useState<SrogTab>('campaigns')
  // Holds the id and not the campaign. The sale dialog looks it up in the full list on each
  // render, so it receives the new row after a refresh and is not affected by the filters; an id
  // no longer in the list gives undefined.
  const [sellingId, setSellingId] = useState<string>()
  // One state serves two dialogs, so they cannot be open at the same time.
  const [opened, setOpened] = useState<'new' | 'transfer'>()
  const csv = useExport(loadExport)

  // Kept in a variable because the read, the subscription and the refresh have to use the same
  // key, and the query is built from the viewer.
  const salesQuery = srogSalesQuery(viewer)
  const lists = joinReads({ campaigns: useQuery(srogCampaignsQuery), sales: useQuery(salesQuery) })
  const branches = useBranches()
  const staff = useStaffNames()
  useRealtimeTable('srog_campaigns', [srogCampaignsQuery.queryKey])
  useRealtimeTable('srog_sales', [salesQuery.queryKey])
  const refresh = () => invalidateKeys(client, [srogCampaignsQuery.queryKey, salesQuery.queryKey])

  // The names and dialogs are built on each render, also before anything has arrived, so empty
  // lists fill in. Loaded waits for the real ones before the tiles and tabs are drawn.
  const all = lists.data ?? { campaigns: [], sales: [] }
  const known = branches.data ?? []
  // Narrowing the sales takes the branches too, which is why Loaded waits for them along with the
  // lists. The filter panel calls campaignsInView again with campaign set to 'all', so that
  // choosing one campaign does not remove the others from the choices.
  const view = { campaigns: campaignsInView(all.campaigns, filters, viewer), sales: salesInView(all.sales, filters, viewer, known) }
  // Titles come from all campaigns, not from the view, so a sale can still be given its title when
  // the filters hide its campaign.
  const names = {
    staff,
    branches: useBranchNames(),
    campaigns: new Map(all.campaigns.map(({ id, title }) => [id, title])),
  }

  return (
    <div className="grid min-w-0 grid-cols-1 gap-3">
      <PageHeader title="⏳ Muddati yaqin tovarlar" detail="Muddati yaqin tovarlarni tez sotish — rag'batlantirish tizimi" />
      {isLeader && (
        <ActionRow
          actions={[
            {
              label: 'CSV eksport',
              icon: FileDown,
              busy: csv.isRunning,
              disabled: !lists.data,
              // Exports the sales as filtered at the moment of the click, not all that were read.
              // The button is disabled until the lists are there, so the empty fallback is not
              // exported.
              onClick: () => void csv.run(view.sales, names),
            },
            { label: "Filialga o'tkazish", icon: ArrowLeftRight, onClick: () => setOpened('transfer') },
            { label: 'Kampaniya yaratish', icon: Plus, onClick: () => setOpened('new') },
          ]}
        />
      )}
      <Loaded query={joinReads({ lists, branches })} waiting={<FirstLoad />} failedTitle="Kampaniyalar yuklanmadi">
        {() => (
          <>
            <SrogTiles all={all} view={view} viewer={viewer} />
            {isDirector(viewer.role) && <SrogTopTiles sales={view.sales} branches={known} names={names} />}
            {isLeader && (
              <SrogFilterPanel
                filters={filters}
                onChange={setFilters}
                role={viewer.role}
                branches={known}
                campaigns={campaignsInView(all.campaigns, { ...filters, campaign: 'all' }, viewer)}
              />
            )}
            <Tabs value={tab} onChange={setTab} tabs={TABS} label="Bo'limlar">
              <TabPanel value="campaigns">
                <SrogCampaigns
                  campaigns={view.campaigns}
                  branchNames={names.branches}
                  viewer={viewer}
                  onSell={({ id }) => setSellingId(id)}
                />
              </TabPanel>
              <TabPanel value="ranking">
                <SrogRanking sales={view.sales} staff={staff} />
              </TabPanel>
              <TabPanel value="history">
                <SrogHistory sales={view.sales} names={names} mayDelete={isDirector(viewer.role)} onDeleted={refresh} />
              </TabPanel>
            </Tabs>
          </>
        )}
      </Loaded>
      {isLeader && <CampaignTransferHistory kind="srog" />}
      <SrogSaleDialog
        campaign={all.campaigns.find(({ id }) => id === sellingId)}
        userId={viewer.userId ?? ''}
        onClose={() => setSellingId(undefined)}
        onSold={refresh}
      />
      <NewSrogDialog
        open={opened === 'new'}
        onOpenChange={(open) => setOpened(open ? 'new' : undefined)}
        viewer={viewer}
        branches={known}
        onCreated={refresh}
      />
      <CampaignTransferDialog
        open={opened === 'transfer'}
        onOpenChange={(open) => setOpened(open ? 'transfer' : undefined)}
        lockKind="srog"
        onTransferred={refresh}
      />
    </div>
  )
}

/**
 * Takes the place of the tiles and the tabs. The header, the actions and the transfer history lie
 * outside Loaded and do not wait.
 */
function FirstLoad() {
  return (
    <>
      <TileSkeletons count={4} className="tiles *:h-22 lg:tiles-4" />
      <Waiting label="Yuklanmoqda..." className="wait-alone" />
    </>
  )
}
