import { useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import { backendClient } from '#/core/backend/client'
import { openFeed } from '#/core/query/changeFeed'
import { missedUntil } from '#/core/query/feedsFirst'
import { queryKeys } from '#/core/query/queryKeys'
import { invalidateKeys } from '#/core/query/tableKeys'
import { uuid } from '#/core/uuid'

const QUIET_MS = 300
const TABLES = ['sales', 'customer_returns', 'expenses']

/** Sales, returned goods and expenses of a branch come in bursts: the figures are read again once it has been quiet for a moment. */
export function useBranchFeed(branchId: string | null): void {
  const client = useQueryClient()
  useEffect(() => {
    if (!branchId) return
    let timer: ReturnType<typeof setTimeout> | undefined
    let at = 0
    const restart = (moment: number) => {
      at = Math.max(at, moment)
      clearTimeout(timer)
      timer = setTimeout(() => invalidateKeys(client, [queryKeys.dashboard('branchPeriod')], { at }), QUIET_MS)
    }
    const channel = backendClient.channel(`manager-dashboard-rt-${uuid()}`)
    for (const table of TABLES) {
      const changes = { event: '*', schema: 'public', table, filter: `branch_id=eq.${branchId}` } as const
      channel.on('postgres_changes', changes, () => restart(performance.now()))
    }
    const close = openFeed(channel, () => restart(missedUntil(...TABLES)))
    return () => {
      clearTimeout(timer)
      close()
    }
  }, [client, branchId])
}
