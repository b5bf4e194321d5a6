import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'
import type { NamesById } from '#/core/query/referenceData'
import type { SrogCampaign, SrogSale } from './srogCampaign'

const newestFirst = { ascending: false }

export type SrogData = { campaigns: SrogCampaign[]; sales: SrogSale[] }
/** What the records call by their ids. */
export type SrogNames = { branches: NamesById; staff: NamesById; campaigns: NamesById }

/** All quick sales that the user may see, and what was sold of them, the newest first. */
async function loadSrogData(): Promise<SrogData> {
  const [campaigns, sales] = await Promise.all([
    fetchAllPages((from, to) =>
      backendClient.from('srog_campaigns').select('*').order('created_at', newestFirst).order('id').range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient.from('srog_sales').select('*').eq('is_deleted', false).order('created_at', newestFirst).order('id').range(from, to),
    ),
  ])
  return { campaigns, sales }
}

export const srogQuery = queryOptions({ queryKey: queryKeys.motivation({ quickSales: true }), queryFn: loadSrogData })
