import { useQueryClient } from '@tanstack/react-query'
import { useRef, useState } from 'react'
import { queryKeys } from '#/core/query/queryKeys'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { dismissError, notify } from '#/core/ui/toast'
import type { TransferPair } from './transferModel'
import { PENDING_TRANSFERS_KEY, TRANSFER_LOGS_KEY } from './transferQueries'
import type { TransferResult } from './transferWrites'

export type TransferActions = ReturnType<typeof useTransferActions>

/** Changes transfers, each one once at a time, and tells how it went. */
export function useTransferActions() {
  const client = useQueryClient()
  const running = useRef(new Set<string>())
  const [busyKeys, setBusyKeys] = useState<readonly string[]>([])

  const refresh = () =>
    Promise.all(
      [queryKeys.branchAssets(), TRANSFER_LOGS_KEY, PENDING_TRANSFERS_KEY].map((queryKey) => client.invalidateQueries({ queryKey })),
    )

  /** Also after a failure the lists are read anew: the answer alone may have been lost, or somebody was faster. */
  function report(result: TransferResult): boolean {
    void refresh()
    if (!result.ok) notify.error(result.error)
    else if (result.earlier) tellEarlier(result.done, result.earlier)
    else notify.success(result.done)
    return result.ok
  }

  /** True when the change was made. */
  async function run({ key }: TransferPair, change: () => Promise<TransferResult>): Promise<boolean> {
    if (running.current.has(key)) return false
    running.current.add(key)
    setBusyKeys([...running.current])
    dismissError()
    try {
      return report(await change())
    } finally {
      running.current.delete(key)
      setBusyKeys([...running.current])
    }
  }

  return { run, report, refresh, isBusy: ({ key }: TransferPair) => busyKeys.includes(key) }
}
