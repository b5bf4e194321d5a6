import { useQuery, useQueryClient } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { refreshHeads } from '#/core/query/queryKeys'
import { useStaffNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { FilterChips } from '#/core/ui/FilterChips'
import { Tile } from '#/core/ui/ListRow'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { notify } from '#/core/ui/toast'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { ModuleGuideButton } from '#/device/ModuleGuideButton'
import { type DecisionResult, decideEmployeeRequest, finishOwnDecisions, type RequestDecision } from './decideEmployeeRequest'
import { type EmployeeRequest, employeeRequestsQuery, requestTypeMeta } from './employeeRequests'
import { OptionalReasonDialog } from './reasons/OptionalReasonDialog'
import { NewRequestDialog } from './requestsPage/NewRequestDialog'
import { RequestCard } from './requestsPage/RequestCard'

const FILTERS = [
  { value: 'all', label: 'Hammasi' },
  { value: 'pending', label: 'Kutilmoqda' },
  { value: 'approved', label: 'Tasdiqlangan' },
  { value: 'rejected', label: 'Rad etilgan' },
] as const

/** Staff ask for money, days off and papers; the director and the managers decide. */
export function RequestsPage() {
  const { user, profile } = useAuth()
  const query = useQuery(employeeRequestsQuery)
  useRealtimeTable('requests', [employeeRequestsQuery.queryKey])
  useRealtimeTable('profiles', []) // the names
  const names = useStaffNames()
  const [filter, setFilter] = useState<(typeof FILTERS)[number]['value']>('all')
  const [isAsking, setIsAsking] = useState(false)
  const [rejectingId, setRejectingId] = useState<string>()
  // Somebody else may decide it while the reason is being written.
  const rejecting = query.data?.find(({ id, status }) => id === rejectingId && status === 'pending')
  const { decide, decidingId } = useDecision()
  const shown = query.data?.filter(({ status }) => filter === 'all' || status === filter)
  const isSettled = useIsSettled(shown)

  return (
    <div className="grid max-w-3xl grid-cols-1 gap-3">
      <PageHeader
        title="So'rovlar"
        beside={<ModuleGuideButton moduleKey="requests" />}
        action={
          <Button size="small" onClick={() => setIsAsking(true)}>
            <Plus aria-hidden /> Yangi so'rov
          </Button>
        }
      />
      <FilterChips label="Holat" value={filter} onChange={setFilter} options={FILTERS} />
      <Records
        query={query}
        rows={shown}
        empty="So'rovlar topilmadi"
        start={({ request_type }) => {
          const { icon: Icon } = requestTypeMeta(request_type)
          return (
            <Tile className="tone-primary">
              <Icon />
            </Tile>
          )
        }}
        card={(request) => {
          const isOwn = request.user_id === user?.id
          return (
            <RequestCard
              request={request}
              names={names}
              isOwn={isOwn}
              isForDecision={request.status === 'pending' && !isOwn && isManagerOrDirector(profile?.role)}
              isBusy={request.id === decidingId}
              isSettled={isSettled}
              onDecide={(decision) => (decision === 'approved' ? void decide(request, decision) : setRejectingId(request.id))}
            />
          )
        }}
      />
      <NewRequestDialog open={isAsking} onOpenChange={setIsAsking} onSaved={query.refetch} />
      <OptionalReasonDialog
        open={rejecting !== undefined}
        onOpenChange={() => setRejectingId(undefined)}
        title="Rad etish"
        label="Rad etish sababini kiriting (xodimga ko'rinadi):"
        placeholder=""
        confirmLabel="Rad etish"
        destructive
        busy={decidingId !== undefined}
        onConfirm={async (reason) => {
          if (rejecting && (await decide(rejecting, 'rejected', reason))) setRejectingId(undefined)
        }}
      >
        {rejecting?.title}
      </OptionalReasonDialog>
    </div>
  )
}

/** One decision at a time. What got no answer is finished with the next reading of the list. */
function useDecision() {
  const { user, profile } = useAuth()
  const names = useStaffNames()
  const { data, dataUpdatedAt, refetch } = useQuery(employeeRequestsQuery)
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
    if (!user || !data) return
    for (const result of await finishOwnDecisions(data, user.id, names)) show(result)
  })
  // Each reading counts, also one that brought nothing new.
  useEffect(() => void finish(), [dataUpdatedAt])

  /** Whether the request needs no further decision here. */
  async function decide(request: EmployeeRequest, decision: RequestDecision, reason?: string): Promise<boolean> {
    if (!user || decidingId) return false
    setDecidingId(request.id)
    const employeeName = names.get(request.user_id)
    const result = await save({ request, decision, reason, reviewer: { id: user.id, profile }, employeeName })
    setDecidingId(undefined)
    if (!result) return false
    show(result)
    void refetch() // also after a failure: somebody else may have been faster
    return result.ok
  }

  return { decide, decidingId }
}
