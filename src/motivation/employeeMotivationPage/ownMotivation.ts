/*
 * Reads what one employee can sell and what he has earned, and reads it again while a component
 * uses the hook. A load first syncs the campaign statuses, then fetches his sales, returns and
 * payouts, then the campaigns on sale, and last those that only his own rows point to. The hook
 * wraps this load in a query and marks it stale on table changes, on reconnecting, on resuming and
 * on window focus.
 */
import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { messageOf, readInGroups } from '#/core/backend/requests'
import { todayYmd } from '#/core/days'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { type TableFeed, watchTable } from '#/core/query/changeFeed'
import { queryKeys } from '#/core/query/queryKeys'
import { invalidateKeys } from '#/core/query/tableKeys'
import type { MotivationCampaign, MotivationPayout, MotivationReturn, MotivationSale } from '../campaign'
import { syncMotivationStatuses } from '../campaigns/syncMotivationStatuses'
import { fetchAllMotivationRows } from '../motivationBalance'

/** What an employee can sell now, and what he has sold, returned and been paid, the newest first. */
export type OwnMotivation = {
  /** Those on sale in his branch, then others in which he has had a part. */
  campaigns: MotivationCampaign[]
  sales: MotivationSale[]
  returns: MotivationReturn[]
  payouts: MotivationPayout[]
}

const newestFirst = { ascending: false }

async function loadEmployeeMotivation(userId: string, branchId: string | null): Promise<OwnMotivation> {
  // Taken once before the first wait, so the date filter and the log line name the same day even
  // if the load runs past midnight.
  const today = todayYmd()
  // Comes before the reads, so that they see the statuses as the sync left them. It stands outside
  // the `try`: if it rejects, the load fails without the log line below.
  await syncMotivationStatuses()
  try {
    const rows = await fetchOwnRows(userId)
    const onSale = await fetchCampaignsOnSale(branchId, today)
    const known = new Set(onSale.map(({ id }) => id))
    // A return or a payout counts as a part in a campaign too, not just a sale. The set also drops
    // repeats: rows of campaigns A, A, B and null, with A on sale, leave only B to fetch.
    const touched = new Set([...rows.sales, ...rows.returns, ...rows.payouts].map((row) => row.campaign_id))
    const others = await fetchCampaigns([...touched].filter((id) => id !== null && !known.has(id)) as string[])
    console.debug('[motiv] fetched:', { active: onSale.length, historical: others.length, branch: branchId, today })
    return { campaigns: [...onSale, ...others], ...rows }
  } catch (error) {
    console.error('[motiv] load failed:', messageOf(error))
    throw error
  }
}

async function fetchOwnRows(userId: string) {
  // The three reads don't depend on each other and run together; if one fails, the whole load
  // fails. `fetchAllMotivationRows` adds `id` as a second order, which keeps rows of the same
  // `created_at` in a fixed place from page to page.
  const [sales, returns, payouts] = await Promise.all([
    fetchAllMotivationRows(() =>
      backendClient.from('motivation_sales').select('*').eq('employee_id', userId).order('created_at', newestFirst),
    ),
    fetchAllMotivationRows(() =>
      backendClient.from('motivation_returns').select('*').eq('employee_id', userId).order('created_at', newestFirst),
    ),
    fetchAllMotivationRows(() => {
      const payouts = backendClient.from('motivation_payouts').select('*').eq('employee_id', userId).eq('is_deleted', false)
      return payouts.order('created_at', newestFirst)
    }),
  ])
  return { sales: sales.data, returns: returns.data, payouts: payouts.data }
}

/** A campaign without a branch is for every one; an employee without a branch sees those of all. */
async function fetchCampaignsOnSale(branchId: string | null, today: string): Promise<MotivationCampaign[]> {
  // Both end days are included, as in `saleState`: a campaign from the 10th to the 10th is on sale
  // on the 10th.
  const { data } = await backendClient
    .from('motivation_campaigns')
    .select('*')
    .eq('is_deleted', false)
    .is('archived_at', null)
    .is('paused_at', null)
    .in('status', ['active', 'pending'])
    .lte('start_date', today)
    .gte('end_date', today)
    .gt('remaining_quantity', 0)
    .order('created_at', newestFirst)
    .throwOnError()
  return data.filter(({ branch_id }) => !branchId || !branch_id || branch_id === branchId)
}

async function fetchCampaigns(ids: string[]): Promise<MotivationCampaign[]> {
  // Newest first holds within a group of ids, not across groups. Deleted campaigns are left out,
  // so a sale in the result can have a `campaign_id` that no campaign in it matches.
  const groups = await readInGroups(ids, (group) => {
    const campaigns = backendClient.from('motivation_campaigns').select('*').in('id', group).eq('is_deleted', false)
    return campaigns.order('created_at', newestFirst).throwOnError()
  })
  return groups.flatMap(({ data }) => data)
}

/**
 * The branch is part of the key because it changes which campaigns are found. An empty `userId`
 * keeps the query from running, and a mount reads again even when the cached data is still fresh.
 */
const ownMotivationQuery = (userId: string, branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ ownOf: userId, branchId }),
    queryFn: () => loadEmployeeMotivation(userId, branchId),
    enabled: userId !== '',
    refetchOnMount: 'always',
  })

/** Also what colleagues and managers do changes it: they sell the last units, take some back and pay. */
export function useOwnMotivation(userId: string, branchId: string | null) {
  const client = useQueryClient()
  const query = ownMotivationQuery(userId, branchId)
  useEffect(() => {
    if (!userId) return
    // The key leaves out the branch, so the effect depends on the user alone and the feeds are not
    // set up again when the branch changes.
    const readAgain = () => invalidateKeys(client, [queryKeys.motivation({ ownOf: userId })])
    // Campaigns, sales and returns are watched for everybody, since a colleague's sale changes
    // what is left for this employee. Payouts matter only when they are his own.
    const feeds: TableFeed[] = [
      { table: 'motivation_campaigns' },
      { table: 'motivation_sales' },
      { table: 'motivation_returns' },
      { table: 'motivation_payouts', filter: `employee_id=eq.${userId}` },
    ]
    // Each watch gives back the function that ends it. All are kept, and the cleanup calls every
    // one before the effect runs for another user or the component goes.
    const leaving = feeds.map((feed) => watchTable(`emp-motiv-${userId}`, feed, readAgain))
    leaving.push(onLifecycle((event) => (event === 'online' || event === 'resume') && readAgain()))
    window.addEventListener('focus', readAgain)
    return () => {
      for (const leave of leaving) leave()
      window.removeEventListener('focus', readAgain)
    }
  }, [client, userId])
  return useQuery(query)
}
