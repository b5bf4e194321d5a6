import { useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent, useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { notify } from '#/core/ui/toast'
import { type DecisionResult, decideEmployeeRequest, finishOwnDecisions, type RequestDecision } from './decideEmployeeRequest'
import type { EmployeeRequest } from './employeeRequests'

type Decision = { request: EmployeeRequest; decision: RequestDecision; reason?: string; employeeName: string | undefined }

/**
 * Decides the requests of a list, one at a time, and says what became of each. What got no answer is finished with the next reading of
 * the list.
 */
export function useRequestDecision(list: { dataUpdatedAt: number; refetch: () => unknown }, screen?: string) {
  const { user, profile } = useAuth()
  const [decidingId, setDecidingId] = useState<string>()
  const { save } = useSaveOnce(decideEmployeeRequest)
  const client = useQueryClient()

  function show(result: DecisionResult) {
    if (!result.ok) return notify.error(result.error)
    notify.success(result.status === 'approved' ? 'Qabul qilindi ✅' : 'Rad etildi ❌')
    // Lent money has left the second cash.
    if (result.status === 'approved') void refreshHeads(client, 'cash_ledger', 'cash_ledger_balances', 'mgr-debts', 'my-debts')
  }

  const finish = useEffectEvent(async () => {
    if (!user || !list.dataUpdatedAt) return
    for (const result of await finishOwnDecisions(user.id)) show(result)
  })
  // Each reading counts, also one that brought nothing new.
  useEffect(() => void finish(), [list.dataUpdatedAt])

  /** Answers undefined when nothing was sent. */
  async function decide(entry: Decision): Promise<DecisionResult | undefined> {
    if (!user || decidingId) return
    setDecidingId(entry.request.id)
    const result = await save({ ...entry, reviewer: { id: user.id, profile }, screen })
    setDecidingId(undefined)
    if (!result) return
    show(result)
    void list.refetch() // also after a failure: somebody else may have been faster
    return result
  }

  return { decide, decidingId }
}
