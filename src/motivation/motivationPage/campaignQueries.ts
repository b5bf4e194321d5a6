import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys } from '#/core/query/queryKeys'
import { fetchAllMotivationRows } from '../motivationBalance'

type OfBranch<Query> = { eq(column: 'branch_id', value: string): Query }

/** Without a branch those of all. */
const ofBranch = <Query extends object>(query: Query, branchId: string | null): Query =>
  branchId ? (query as unknown as OfBranch<Query>).eq('branch_id', branchId) : query

/** The campaigns of a branch or of all, the newest first. */
export const campaignsQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ campaignsOf: branchId }),
    queryFn: async () => {
      const read = () => {
        const campaigns = backendClient.from('motivation_campaigns').select('*').eq('is_deleted', false)
        return ofBranch(campaigns, branchId).order('created_at', { ascending: false })
      }
      return (await fetchAllMotivationRows(read)).data
    },
    refetchOnMount: 'always',
  })

/** What was sold, returned and paid there, also for campaigns that are deleted and payouts that belong to none. */
export const branchBonusQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ bonusOf: branchId }),
    queryFn: async () => {
      const [sales, returns, payouts] = await Promise.all([
        fetchAllMotivationRows(() => ofBranch(backendClient.from('motivation_sales').select('*'), branchId)),
        fetchAllMotivationRows(() => ofBranch(backendClient.from('motivation_returns').select('*'), branchId)),
        fetchAllMotivationRows(() => ofBranch(backendClient.from('motivation_payouts').select('*').eq('is_deleted', false), branchId)),
      ])
      return { sales: sales.data, returns: returns.data, payouts: payouts.data }
    },
    refetchOnMount: 'always',
  })
