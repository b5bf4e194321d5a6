/*
 * Reads finished campaigns together with their sales, returns and payouts, page by page for a list
 * and as totals over all of them. Both ways pick the campaigns first and then fetch the bonus rows
 * by campaign id. The database sums nothing: the list gets the rows grouped by campaign, and the
 * totals are added up here.
 */
import { infiniteQueryOptions, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { readInGroups } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'
import { transliterateForSearch } from '#/core/textSearch'
import { type BonusRows, netBonus, type PayoutFigures, paidBonus, type ReturnFigures, rowsBy, type SaleFigures } from '../bonusFigures'
import { FINISHED_STATUSES, type MotivationCampaign } from '../campaign'
import { fetchAllMotivationRows } from '../motivationBalance'

/**
 * Sets both the range that is read and the test for the last page, which have to agree.
 */
const ARCHIVE_PAGE_SIZE = 12

/**
 * Each row keeps its seller, because `paymentState` judges whether a campaign is settled seller by
 * seller.
 */
type OfEmployee = { employee_id: string }
/** What a campaign brought its sellers. */
export type CampaignBonus = BonusRows<SaleFigures & OfEmployee, ReturnFigures & OfEmployee, PayoutFigures & OfEmployee>
export type ArchivedCampaign = MotivationCampaign & { bonus: CampaignBonus }

/** Finished campaigns with what they brought, some at a time. What was archived last comes first, what is not archived yet at the end. */
export const archivedCampaignsQuery = (branchId: string | null, search: string) =>
  infiniteQueryOptions({
    queryKey: queryKeys.motivation({ archiveOf: branchId, search }),
    initialPageParam: 0,
    // The page parameter is a row offset, not a page number: 0, 12, 24.
    queryFn: async ({ pageParam: offset, signal }): Promise<ArchivedCampaign[]> => {
      let campaigns = backendClient.from('motivation_campaigns').select('*').eq('is_deleted', false).in('status', FINISHED_STATUSES)
      // With a branch chosen, campaigns that belong to no branch are left out, here and in the
      // totals.
      if (branchId) campaigns = campaigns.eq('branch_id', branchId)
      // Cut to 45 characters before it is transliterated. `%`, `_` and the backslash mean
      // something in a pattern, so each gets a backslash in front and is searched for as typed:
      // `%` becomes `\%`. An empty search sets no filter.
      const wanted = transliterateForSearch(search.slice(0, 45)).replace(/[\\%_]/g, '\\$&')
      if (wanted) campaigns = campaigns.ilike('search_text', `%${wanted}%`)
      // `id` settles the order among equal or empty `archived_at`. Without it, a campaign could
      // show up on two pages or on none.
      const ordered = campaigns.order('archived_at', { ascending: false, nullsFirst: false }).order('id')
      const { data } = await ordered
        .range(offset, offset + ARCHIVE_PAGE_SIZE - 1)
        .abortSignal(signal)
        .throwOnError()
      const bonus = rowsBy('campaign_id', await fetchBonusOf(data.map(({ id }) => id)))
      // A campaign without any rows is not in the map and gets `{}`, which the bonus functions
      // read as nothing sold and nothing paid.
      return data.map((campaign) => ({ ...campaign, bonus: bonus.get(campaign.id) ?? {} }))
    },
    // A short page is the last. With exactly 24 campaigns the second page is full, so a third is
    // asked for at offset 24 and comes back empty.
    getNextPageParam: (last, pages) => (last.length < ARCHIVE_PAGE_SIZE ? undefined : pages.length * ARCHIVE_PAGE_SIZE),
    refetchOnMount: 'always',
  })

/** Of all finished campaigns of a branch, or of every branch. */
export const archiveTotalsQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ archiveTotalsOf: branchId }),
    queryFn: async () => {
      // Read through all pages, since the totals would be too low if the ids stopped at the first
      // one. Only the ids are needed here.
      const { data: campaigns } = await fetchAllMotivationRows(() => {
        const all = backendClient.from('motivation_campaigns').select('id').eq('is_deleted', false).in('status', FINISHED_STATUSES)
        return branchId ? all.eq('branch_id', branchId) : all
      })
      const bonus = await fetchBonusOf(campaigns.map(({ id }) => id))
      return { count: campaigns.length, net: netBonus(bonus), paid: paidBonus(bonus) }
    },
    refetchOnMount: 'always',
  })

/**
 * The order of the three reads is the order in which the tuples are taken apart below; change both
 * together. Deleted payouts are left out, so they do not count as paid.
 */
async function fetchBonusOf(campaignIds: string[]) {
  const groups = await readInGroups(campaignIds, (ids) =>
    Promise.all([
      fetchAllMotivationRows(() =>
        backendClient.from('motivation_sales').select('campaign_id, employee_id, quantity, bonus_amount').in('campaign_id', ids),
      ),
      fetchAllMotivationRows(() =>
        backendClient
          .from('motivation_returns')
          .select('campaign_id, employee_id, returned_quantity, returned_bonus')
          .in('campaign_id', ids),
      ),
      fetchAllMotivationRows(() =>
        backendClient.from('motivation_payouts').select('campaign_id, employee_id, amount').eq('is_deleted', false).in('campaign_id', ids),
      ),
    ]),
  )
  return {
    sales: groups.flatMap(([sales]) => sales.data),
    returns: groups.flatMap(([, returns]) => returns.data),
    payouts: groups.flatMap(([, , payouts]) => payouts.data),
  }
}
