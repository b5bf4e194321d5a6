import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys } from '#/core/query/queryKeys'
import type { BranchBalance } from '../branchBalance'

export type Reserve = Pick<BranchBalance, 'id' | 'branch_id' | 'initial_amount' | 'current_balance'>

/** Of all branches that the user may see. One without a row, or with nothing to begin with, is not set up. */
export const reservesQuery = queryOptions({
  queryKey: queryKeys.branchAssets(),
  queryFn: async (): Promise<Reserve[]> => {
    const { data } = await backendClient.from('branch_assets').select('id, branch_id, initial_amount, current_balance').throwOnError()
    return data
  },
  staleTime: 30_000,
  gcTime: 5 * 60_000,
})
