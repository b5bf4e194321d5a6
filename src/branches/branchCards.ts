import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { type DayKey, todayYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { fetchBranchManagersMap } from '#/staff/branchManagers'

export type Branch = Database['public']['Tables']['branches']['Row']

export type BranchCard = Branch & {
  manager_name: string | null
  manager_avatar: string | null
  current_balance: number
  today_sales: number
  /** The day of these sales: the device keeps the cards longer than that. */
  sales_day: DayKey
}

/** The branches that are open, by name, with what their cards show. Only a manager may be missing. */
export async function fetchBranchCards(): Promise<BranchCard[]> {
  const day = todayYmd()
  const open = backendClient.from('branches').select('*').eq('is_active', true).is('archived_at', null)
  const { data: branches } = await open.order('nom').throwOnError()
  const [{ data: reserves }, managers, { data: sales }] = await Promise.all([
    backendClient.from('branch_assets').select('branch_id, current_balance').throwOnError(),
    fetchBranchManagersMap(branches),
    backendClient.from('sales').select(`branch_id, ${REGISTER_COLUMNS}`).eq('is_deleted', false).eq('sana', day).throwOnError(),
  ])
  const balances = new Map(reserves.map((reserve) => [reserve.branch_id, toAmount(reserve.current_balance)]))
  return branches.map((branch) => {
    const manager = managers.get(branch.id)
    const ownSales = sales.filter((sale) => sale.branch_id === branch.id)
    return {
      ...branch,
      manager_name: manager?.ism ?? null,
      manager_avatar: manager?.avatar_url ?? null,
      current_balance: balances.get(branch.id) ?? 0,
      today_sales: salesRegisterTotal(ownSales),
      sales_day: day,
    }
  })
}

export const branchCardsQuery = queryOptions({
  queryKey: queryKeys.branchCards(),
  queryFn: fetchBranchCards,
  // The head of the key alone would make them last for half an hour.
  staleTime: 45_000,
})
