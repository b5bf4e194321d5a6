import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'
import { ofBranch } from '../campaigns/ofBranch'

export type CampaignTransfer = Database['public']['Tables']['campaign_transfers']['Row']
/** What moves: numbered units of a campaign, or a part of a quick sale's rest in so'm. */
export type TransferKind = CampaignTransfer['kind']

/** A campaign that has something to give. */
export type SourceCampaign = { id: string; branch_id: string | null; title: string; remaining: number }

const newestFirst = { ascending: false }

function readQuickSales(branchId: string | null): Promise<SourceCampaign[]> {
  return fetchAllPages((from, to) => {
    const running = backendClient
      .from('srog_campaigns')
      .select('id, branch_id, title, remaining:remaining_amount')
      .eq('status', 'active')
      .gt('remaining_amount', 0)
    return ofBranch(running, branchId).order('created_at', newestFirst).order('id').range(from, to)
  })
}

function readCampaigns(branchId: string | null): Promise<SourceCampaign[]> {
  return fetchAllPages((from, to) => {
    const onSale = backendClient
      .from('motivation_campaigns')
      .select('id, branch_id, title:medicine_name, remaining:remaining_quantity')
      .eq('is_deleted', false)
      .is('archived_at', null)
      .in('status', ['active', 'pending'])
      .gt('remaining_quantity', 0)
      .is('paused_at', null)
    return ofBranch(onSale, branchId).order('created_at', newestFirst).order('id').range(from, to)
  })
}

/** Without a branch those of all. */
export const sourceCampaignsQuery = (kind: TransferKind, branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ transferFrom: branchId, kind }),
    queryFn: () => (kind === 'srog' ? readQuickSales(branchId) : readCampaigns(branchId)),
    refetchOnMount: 'always',
    gcTime: 0,
  })

/** The numbers that the campaign can still sell, in ascending order. */
export const freeSerialsQuery = (campaignId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ freeSerialsOf: campaignId }),
    queryFn: async () => {
      const units = await fetchAllPages((from, to) =>
        backendClient
          .from('motivation_serials')
          .select('id, serial_no')
          .eq('campaign_id', campaignId)
          .eq('status', 'available')
          .order('serial_no')
          .range(from, to),
      )
      return units.map((unit) => unit.serial_no)
    },
    refetchOnMount: 'always',
    gcTime: 0,
  })

/** Of all histories. */
export const TRANSFERS_KEY = ['motivation', 'transfers'] as const

export type HistoryChoice = { kind?: TransferKind; campaignId?: string; limit: number }

export const transferHistoryQuery = ({ kind, campaignId, limit }: HistoryChoice) =>
  queryOptions({
    queryKey: [...TRANSFERS_KEY, { kind, campaignId, limit }],
    queryFn: async () => {
      const all = backendClient.from('campaign_transfers').select('*')
      const ofKind = kind ? all.eq('kind', kind) : all
      const chosen = campaignId ? ofKind.or(`source_campaign_id.eq.${campaignId},target_campaign_id.eq.${campaignId}`) : ofKind
      const { data } = await chosen.order('created_at', newestFirst).limit(limit).throwOnError()
      return data
    },
    refetchOnMount: 'always',
  })
