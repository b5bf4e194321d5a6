import { useQuery } from '@tanstack/react-query'
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { ModuleGuideButton } from '#/core/moduleGuide/ModuleGuideButton'
import { useStaffNames } from '#/core/query/referenceData'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { FilterChips } from '#/core/ui/FilterChips'
import { Tile } from '#/core/ui/ListRow'
import { PageHeader } from '#/core/ui/PageHeader'
import { Records } from '#/core/ui/Records'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { type EmployeeRequest, employeeRequestsQuery, requestTypeMeta } from './employeeRequests'
import { RejectRequestDialog } from './RejectRequestDialog'
import { NewRequestDialog } from './requestsPage/NewRequestDialog'
import { RequestCard } from './requestsPage/RequestCard'
import { useRequestDecision } from './useRequestDecision'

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
  const [rejecting, setRejecting] = useState<EmployeeRequest>()
  const { decide, decidingId } = useRequestDecision(query)
  const shown = query.data?.filter(({ status }) => filter === 'all' || status === filter)
  // A decided request takes less room, and those below it come up.
  const isSettled = useIsSettled(shown?.map(({ id, status }) => ({ id: id + status })))

  return (
    <div className="grid grid-cols-1 gap-3">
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
              onDecide={(decision) => {
                if (decision === 'rejected') setRejecting(request)
                else void decide(request, decision)
              }}
            />
          )
        }}
      />
      <NewRequestDialog open={isAsking} onOpenChange={setIsAsking} onSaved={query.refetch} />
      <RejectRequestDialog
        request={rejecting}
        onClose={() => setRejecting(undefined)}
        busy={decidingId !== undefined}
        onReject={(request, reason) => decide(request, 'rejected', reason)}
      />
    </div>
  )
}
