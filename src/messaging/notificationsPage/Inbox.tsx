import { Bell } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { useNavigate } from 'react-router'
import { hapticTap } from '#/core/haptics'
import { keepSums } from '#/core/numberFormat'
import { Card } from '#/core/ui/Card'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { FailedState } from '#/core/ui/FailedState'
import { FilterBar } from '#/core/ui/FilterBar'
import { FilterChips } from '#/core/ui/FilterChips'
import { ListRowSkeletons } from '#/core/ui/ListRow'
import { Loaded } from '#/core/ui/Loaded'
import { Spinner } from '#/core/ui/Spinner'
import { useToday } from '#/core/useToday'
import { formatNotificationTime } from '../notificationKinds'
import { KindDisc } from '../notifications/KindDisc'
import type { createInbox, InboxRow, InboxState } from './inbox'
import { INBOX_FILTERS, type InboxFilter, inboxSections } from './inboxList'

/** Which of the rows are shown. It outlives a look at another tab. */
export type InboxView = { filter: InboxFilter; search: string }

type InboxProps = { inbox: ReturnType<typeof createInbox>; state: InboxState; view: InboxView; onViewChange: (view: InboxView) => void }

export function Inbox({ inbox, state, view, onViewChange }: InboxProps) {
  const { filter, search } = view
  const today = useToday()
  const query = { data: state.rows, isEnabled: true, isError: state.isFailed, isFetching: state.isLoading, refetch: inbox.readNewest }
  return (
    <div className="grid grid-cols-1 gap-3">
      <FilterBar search={search} onSearch={(search) => onViewChange({ filter, search })} placeholder="Qidirish…">
        <FilterChips
          label="Turi"
          value={filter}
          options={INBOX_FILTERS}
          onChange={(next) => {
            hapticTap()
            onViewChange({ filter: next, search })
          }}
        />
      </FilterBar>
      <Loaded query={query} waiting={<RowsWaiting />}>
        {(rows) => (
          <>
            <Sections sections={inboxSections(rows, filter, search, today)} />
            <NextPage state={state} onReach={inbox.readOlder} />
          </>
        )}
      </Loaded>
    </div>
  )
}

const RowsWaiting = () => (
  <Card className="p-0">
    <ListRowSkeletons count={6} />
  </Card>
)

function Sections({ sections }: { sections: ReturnType<typeof inboxSections> }) {
  if (sections.length === 0) {
    return (
      <Card>
        <EmptyState icon={Bell} title="Bildirishnoma yo'q" text="Yangi xabarlar shu yerda paydo bo'ladi." />
      </Card>
    )
  }
  return sections.map(([day, rows]) => (
    <section key={day} className="grid grid-cols-1 gap-2">
      <h2 className="text-ink-3 text-sm">{day}</h2>
      <Card className="overflow-clip p-0">
        <ul>
          {rows.map((row) => (
            <Row key={row.id} row={row} />
          ))}
        </ul>
      </Card>
    </section>
  ))
}

function Row({ row }: { row: InboxRow }) {
  const navigate = useNavigate()
  const today = useToday()
  return (
    <li className="animate-arrive border-t first:border-t-0">
      <button
        type="button"
        onClick={() => {
          hapticTap()
          navigate(`/bildirishnomalar/${row.id}`, { state: { isFromInbox: true } })
        }}
        className={classes(
          'flex min-h-16 w-full items-center gap-3 px-4 py-3 text-left -outline-offset-2',
          row.is_read ? 'active:bg-sunken' : 'bg-primary-soft/60 active:bg-primary-soft',
        )}
      >
        <KindDisc type={row.type} link={row.link} />
        <span className="min-w-0 flex-1">
          <span className="flex items-center gap-2">
            <span className={classes('line-clamp-2 min-w-0 flex-1 wrap-anywhere', !row.is_read && 'font-bold')}>{row.title}</span>
            {!row.is_read && <span role="img" aria-label="O'qilmagan" className="size-2 shrink-0 rounded-full bg-primary" />}
          </span>
          {/* The time stands here: beside the title it would take the name of the branch away. */}
          <span className="mt-0.5 flex flex-wrap items-baseline gap-x-3">
            <span className="line-clamp-2 min-w-0 grow text-ink-2 text-sm wrap-anywhere">{keepSums(row.message ?? '')}</span>
            <span className="ml-auto shrink-0 text-ink-3 text-xs">{formatNotificationTime(row.created_at, today)}</span>
          </span>
        </span>
      </button>
    </li>
  )
}

/** Stands at the end of the list and asks for more before anybody gets there. */
function NextPage({ state: { rows, hasMore, isFailed, isLoading }, onReach }: { state: InboxState; onReach: () => void }) {
  const marker = useRef<HTMLDivElement>(null)
  const isWaiting = hasMore && !isFailed
  const count = rows?.length
  // A new observer tells at once where the marker is: a page that did not fill the screen is followed by the next one.
  useEffect(() => {
    if (!marker.current || !isWaiting) return
    const observer = new IntersectionObserver((entries) => entries.some((entry) => entry.isIntersecting) && onReach(), {
      rootMargin: '200px',
    })
    observer.observe(marker.current)
    return () => observer.disconnect()
  }, [isWaiting, count, onReach])

  if (isFailed) return <FailedState onRetry={onReach} busy={isLoading} />
  return (
    <div ref={marker} className="grid min-h-px justify-items-center">
      {hasMore && <Spinner label="Yuklanmoqda" className="my-3" />}
    </div>
  )
}
