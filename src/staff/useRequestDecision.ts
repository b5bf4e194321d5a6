import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { notify } from '#/core/ui/toast'
import { type DecisionResult, decideEmployeeRequest, type RequestDecision } from './decideEmployeeRequest'
import { type EmployeeRequest, requestedMoney } from './employeeRequests'

/** Decides the requests of a list, one at a time, and says what became of each. */
export function useRequestDecision(list: { refetch: () => unknown }) {
  const { user } = useAuth()
  const [decidingId, setDecidingId] = useState<string>()
  const { save } = useSaveOnce(decideEmployeeRequest)
  const client = useQueryClient()

  /** Answers undefined when nothing was sent. */
  async function decide(request: EmployeeRequest, status: RequestDecision, reason?: string): Promise<DecisionResult | undefined> {
    if (!user || decidingId) return
    const { id, branch_id } = request
    setDecidingId(id)
    const till = status === 'approved' && requestedMoney(request) > 0 ? branch_id : null
    const result = await save({ id, status, reason, reviewerId: user.id, till })
    setDecidingId(undefined)
    if (!result) return
    if (result.ok) notify.success(status === 'approved' ? 'Qabul qilindi ✅' : 'Rad etildi ❌')
    else notify.error(result.error)
    // Lent money has left the second cash.
    if (result.ok && status === 'approved') void refreshHeads(client, 'cash_ledger', 'cash_ledger_balances', 'mgr-debts', 'my-debts')
    void list.refetch() // also after a failure: somebody else may have been faster
    return result
  }

  return { decide, decidingId }
}
