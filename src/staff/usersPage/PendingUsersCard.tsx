import { useQuery } from '@tanstack/react-query'
import { RefreshCw, UserCheck } from 'lucide-react'
import { useRealtimeTable } from '#/core/query/useRealtimeTable'
import { Badge } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmployeeAvatar } from '#/core/ui/EmployeeAvatar'
import { Records } from '#/core/ui/Records'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { usersPageQuery } from '../staffDirectory'
import { RegistrationEntry } from './RegistrationEntry'
import { registrationsQuery } from './registrations'

/** Who registered himself and waits for the director, or was refused by him. */
export function PendingUsersCard({ onApproved }: { onApproved: () => void }) {
  const query = useQuery(registrationsQuery)
  useRealtimeTable('profiles', [registrationsQuery.queryKey, usersPageQuery.queryKey])
  const isSettled = useIsSettled(query.data)
  const pending = query.data?.filter(({ status }) => status === 'pending').length ?? 0

  // Mostly nobody waits, and the list below is what the page is for.
  if (!query.isError && !query.data?.length) {
    return (
      <Card className={classes('flex flex-wrap items-center gap-x-1.5 py-3 text-sm', query.isLoading && 'wait-alone')}>
        <UserCheck aria-hidden className="size-4.5 shrink-0 text-primary" />
        <h2 className="text-sm">Tasdiqlash kutilayotganlar</h2>
        <span className="ml-auto text-ink-3">{query.data && "So'rovlar yo'q"}</span>
      </Card>
    )
  }
  return (
    <Records
      query={query}
      title={
        <span className="flex items-center gap-1.5">
          <UserCheck aria-hidden className="size-4.5 shrink-0 text-primary" />
          Tasdiqlash kutilayotganlar
          {pending > 0 && <Badge tone="warning">{pending}</Badge>}
          <Button
            variant="link"
            size="icon"
            aria-label="Yangilash"
            disabled={query.isFetching}
            className="-my-2 text-ink-3"
            onClick={() => void query.refetch()}
          >
            <RefreshCw aria-hidden className={classes(query.isFetching && 'animate-spin')} />
          </Button>
        </span>
      }
      start={(person) => <EmployeeAvatar name={person.ism} avatarUrl={person.avatar_url} />}
      card={(person) => (
        <RegistrationEntry person={person} isSettled={isSettled} onDecided={() => void query.refetch()} onApproved={onApproved} />
      )}
    />
  )
}
