import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'
import type { NamesById } from '#/core/query/referenceData'
import type { SrogCampaign, SrogSale } from './srogCampaign'
import type { SrogViewer } from './srogFigures'

const newestFirst = { ascending: false }

export type SrogData = { campaigns: SrogCampaign[]; sales: SrogSale[] }
/** What the records call by their ids. */
export type SrogNames = { branches: NamesById; staff: NamesById; campaigns: NamesById }

/** A manager is shown what his branch has sold, and an employee his own. */
function salesOf({ role, branchId, userId }: SrogViewer) {
  const own = role === 'xodim' ? { user_id: userId } : role === 'menejer' && branchId ? { branch_id: branchId } : {}
  return backendClient
    .from('srog_sales')
    .select('*')
    .match({ is_deleted: false, ...own })
}

/** All quick sales, and what was sold of them, the newest first. */
async function loadSrogData(viewer: SrogViewer): Promise<SrogData> {
  const [campaigns, sales] = await Promise.all([
    fetchAllPages((from, to) =>
      backendClient.from('srog_campaigns').select('*').order('created_at', newestFirst).order('id').range(from, to),
    ),
    fetchAllPages((from, to) => salesOf(viewer).order('created_at', newestFirst).order('id').range(from, to), { pageSize: 1000 }),
  ])
  return { campaigns, sales }
}

export const srogQuery = (viewer: SrogViewer) =>
  queryOptions({ queryKey: queryKeys.motivation({ quickSales: viewer }), queryFn: () => loadSrogData(viewer) })
