import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { openFeed } from '#/core/query/changeFeed'
import { queryKeys } from '#/core/query/queryKeys'
import { invalidateKeys } from '#/core/query/tableKeys'
import { uuid } from '#/core/uuid'

const QUIET_MS = 300

/** Sales, returned goods and expenses of a branch come in bursts: the figures are read again once it has been quiet for a moment. */
export function useBranchFeed(branchId: string | null): void {
  const client = useQueryClient()
  useEffect(() => {
    if (!branchId) return
    let timer: ReturnType<typeof setTimeout> | undefined
    const restart = () => {
      clearTimeout(timer)
      timer = setTimeout(() => invalidateKeys(client, [queryKeys.dashboard('branchPeriod')]), QUIET_MS)
    }
    const changesOf = (table: 'sales' | 'customer_returns' | 'expenses') =>
      ({ event: '*', schema: 'public', table, filter: `branch_id=eq.${branchId}` }) as const
    const channel = backendClient
      .channel(`manager-dashboard-rt-${uuid()}`)
      .on('postgres_changes', changesOf('sales'), restart)
      .on('postgres_changes', changesOf('customer_returns'), restart)
      .on('postgres_changes', changesOf('expenses'), restart)
    const close = openFeed(channel, restart)
    return () => {
      clearTimeout(timer)
      close()
    }
  }, [client, branchId])
}
