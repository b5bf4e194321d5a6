import { useQuery, useQueryClient } from '@tanstack/react-query'
import { type UIEvent, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { watchTable } from '#/core/query/changeFeed'
import { invalidateKeys } from '#/core/query/tableKeys'
import { useAuth } from '#/core/session/useAuth'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Unfolding } from '#/core/ui/Unfolding'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { ALREADY_DECIDED, type RequestDecision } from '#/staff/decideEmployeeRequest'
import { RejectRequestDialog } from '#/staff/RejectRequestDialog'
import { useRequestDecision } from '#/staff/useRequestDecision'
import { type PendingRequest, pendingRequestsQuery } from './pendingRequests'
import { RequestEntry } from './RequestEntry'

/** What the staff ask for, to be decided on the spot. It takes no room while nobody asks. */
export function PendingRequestsWidget() {
  const { user } = useAuth()
  return user && <Requests key={user.id} userId={user.id} />
}

function Requests({ userId }: { userId: string }) {
  const { profile } = useAuth()
  const options = pendingRequestsQuery(userId, profile?.role === 'menejer' ? profile.branch_id : null)
  const query = useQuery(options)
  const client = useQueryClient()
  useEffect(
    () => watchTable('dashboard-requests-rt', { table: 'requests' }, (change) => invalidateKeys(client, [['requests']], change)),
    [client],
  )
  const { decide, decidingId } = useRequestDecision(query)
  const [rejecting, setRejecting] = useState<PendingRequest>()
  const [openId, setOpenId] = useState<string>()
  const isSettled = useIsSettled(query.data)

  async function review(request: PendingRequest, decision: RequestDecision, reason?: string) {
    const result = await decide(request, decision, reason)
    if (result?.ok || result?.error === ALREADY_DECIDED)
      client.setQueryData(options.queryKey, (requests) => requests?.filter(({ id }) => id !== request.id))
    return result
  }

  const requests = query.data ?? []
  const strip = useNewestInSight(requests[0]?.id)
  return (
    <>
      <Unfolding isShown={requests.length > 0 || (query.isError && !query.data)}>
        <section className="card p-0">
          <h2 className="flex min-h-11 items-center justify-between gap-2 px-4">
            Yangi so'rovlar
            {requests.length > 0 && <Badge tone="primary">{requests.length}</Badge>}
            {query.isError && !query.data && (
              <Button variant="link" size="small" busy={query.isFetching} className="-mr-2" onClick={() => void query.refetch()}>
                — Qayta urinish
              </Button>
            )}
          </h2>
          <ul {...strip} className="flex snap-x snap-mandatory overflow-x-auto border-t [scrollbar-width:none]">
            {requests.map((request, place) => (
              <RequestEntry
                key={request.id}
                request={request}
                isNewest={place === 0}
                isBusy={request.id === decidingId}
                isSettled={isSettled}
                isOpen={request.id === openId}
                onToggle={() => setOpenId(request.id === openId ? undefined : request.id)}
                onDecide={(decision) => (decision === 'rejected' ? setRejecting(request) : void review(request, decision))}
              />
            ))}
          </ul>
        </section>
      </Unfolding>
      <RejectRequestDialog
        request={rejecting}
        onClose={() => setRejecting(undefined)}
        busy={decidingId !== undefined}
        onReject={(request, reason) => review(request, 'rejected', reason)}
      />
    </>
  )
}

/** A browser keeps what it shows in sight. Who has not swiped on yet sees the newest request all the same. */
function useNewestInSight(newestId: string | undefined) {
  const ref = useRef<HTMLUListElement>(null)
  const isAtStart = useRef(true)
  useLayoutEffect(() => {
    if (newestId && isAtStart.current) ref.current?.scrollTo({ left: 0 })
  }, [newestId])
  const onScroll = ({ currentTarget }: UIEvent) => {
    isAtStart.current = currentTarget.scrollLeft < 8
  }
  return { ref, onScroll }
}
