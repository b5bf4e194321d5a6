import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys } from '#/core/query/queryKeys'
import { ofBranch } from '../campaigns/ofBranch'
import { fetchAllMotivationRows } from '../motivationBalance'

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

/**
 * A campaign has hundreds of sales, and reading them page after page takes seconds. Ids are random, so each of these parts holds a quarter;
 * one after the other they keep the order of a single read.
 */
const SALE_PARTS = ['0', '4', '8', 'c'].map((digit) => `${digit}0000000-0000-0000-0000-000000000000`)

async function fetchSales(branchId: string | null) {
  const parts = await Promise.all(
    SALE_PARTS.map((first, part) =>
      fetchAllMotivationRows(() => {
        const sales = backendClient.from('motivation_sales').select('id, campaign_id, employee_id, quantity, bonus_amount').gte('id', first)
        const next = SALE_PARTS[part + 1]
        return ofBranch(next ? sales.lt('id', next) : sales, branchId)
      }),
    ),
  )
  return parts.flatMap(({ data }) => data)
}

async function fetchBranchBonus(branchId: string | null) {
  const [sales, returns, payouts] = await Promise.all([
    fetchSales(branchId),
    fetchAllMotivationRows(() => {
      const returns = backendClient.from('motivation_returns')
      return ofBranch(returns.select('campaign_id, motivation_sale_id, returned_quantity, returned_bonus'), branchId)
    }),
    fetchAllMotivationRows(() => {
      const payouts = backendClient.from('motivation_payouts').select('campaign_id, amount').eq('is_deleted', false)
      return ofBranch(payouts, branchId)
    }),
  ])
  return { sales, returns: returns.data, payouts: payouts.data }
}
export type BranchBonus = Awaited<ReturnType<typeof fetchBranchBonus>>

/** What was sold, returned and paid there, also for campaigns that are deleted and payouts that belong to none. */
export const branchBonusQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.motivation({ bonusOf: branchId }),
    queryFn: () => fetchBranchBonus(branchId),
    refetchOnMount: 'always',
  })
