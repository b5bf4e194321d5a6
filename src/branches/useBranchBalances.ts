import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { queryKeys } from '#/core/query/queryKeys'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { useBalanceScope } from './useBranchBalanceHistory'

/** `asset` is what the reserve stands at. */
export type BranchBalanceItem = { id: string; nom: string; asset: number }

/** As it is stored, not rounded. */
export const formatAssetSom = (value: number): string => `${formatUz(value)} so‘m`

async function readBalances(branchId: string | null, signal: AbortSignal): Promise<BranchBalanceItem[]> {
  const branches = await fetchAllPages(
    (first, last) => {
      const open = backendClient.from('branches').select('id, nom').eq('is_active', true).is('archived_at', null)
      const own = branchId === null ? open : open.eq('id', branchId)
      return own.order('nom').order('id').range(first, last).abortSignal(signal)
    },
    { signal },
  )
  const reserves = await fetchAllPages(
    (first, last) => {
      const all = backendClient.from('branch_assets').select('branch_id, current_balance')
      const own = branchId === null ? all : all.eq('branch_id', branchId)
      return own.order('branch_id').range(first, last).abortSignal(signal)
    },
    { signal },
  )
  const balances = new Map(reserves.map((reserve) => [reserve.branch_id, toAmount(reserve.current_balance)]))
  return branches.map(({ id, nom }) => ({ id, nom, asset: balances.get(id) ?? 0 }))
}

/** The open branches with their reserves; a manager gets his own. */
export function useBranchBalances(enabled = true) {
  const { profile } = useAuth()
  const scope = useBalanceScope()
  const seesAllBranches = isDirector(profile?.role)
  const ownBranchId = profile?.role === 'menejer' ? profile.branch_id : null
  return useQuery({
    queryKey: queryKeys.assetDetails(scope, { view: 'branches' }),
    queryFn: ({ signal }) => readBalances(seesAllBranches ? null : ownBranchId, signal),
    staleTime: 0,
    meta: { isKept: true },
    enabled: enabled && (seesAllBranches || Boolean(ownBranchId)),
  })
}
