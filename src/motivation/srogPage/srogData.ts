import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, fetchRowsById } from '#/core/backend/requests'
import { putRows, type RenewRows, sortNewestFirst } from '#/core/query/changedRows'
import { queryKeys } from '#/core/query/queryKeys'
import type { NamesById } from '#/core/query/referenceData'
import type { SrogCampaign, SrogSale } from './srogCampaign'
import type { SrogViewer } from './srogFigures'

const newestFirst = { ascending: false }

export type SrogData = { campaigns: SrogCampaign[]; sales: SrogSale[] }
/** What the records call by their ids. */
export type SrogNames = { branches: NamesById; staff: NamesById; campaigns: NamesById }

/** The quick sales of all branches, the newest first. */
export const srogCampaignsQuery = queryOptions({
  queryKey: queryKeys.motivation({ quickSales: 'campaigns' }),
  queryFn: () =>
    fetchAllPages((from, to) =>
      backendClient.from('srog_campaigns').select('*').order('created_at', newestFirst).order('id').range(from, to),
    ),
})

/** A manager is shown what his branch has sold, and an employee his own. */
function salesOf({ role, branchId, userId }: SrogViewer) {
  const own = role === 'xodim' ? { user_id: userId } : role === 'menejer' && branchId ? { branch_id: branchId } : {}
  return backendClient
    .from('srog_sales')
    .select('*')
    .match({ is_deleted: false, ...own })
}

const renewSalesOf =
  (viewer: SrogViewer): RenewRows<SrogSale[]> =>
  async (sales, { table, ids }) => {
    if (table !== 'srog_sales') return sales
    const { data } = await salesOf(viewer).in('id', ids).throwOnError()
    return sortNewestFirst(putRows(sales, ids, data))
  }

/** What was sold of them, the newest first. */
export const srogSalesQuery = (viewer: SrogViewer) =>
  queryOptions({
    queryKey: queryKeys.motivation({ quickSales: viewer }),
    queryFn: async ({ signal }) => sortNewestFirst(await fetchRowsById(() => salesOf(viewer), { signal })),
    meta: { renewRows: renewSalesOf(viewer) },
  })
