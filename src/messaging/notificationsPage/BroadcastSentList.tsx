import { useQuery } from '@tanstack/react-query'
import { Send } from 'lucide-react'
import { useLocation, useNavigate } from 'react-router'
import { hasPageBehind } from '#/core/hasPageBehind'
import { Badge } from '#/core/ui/Badge'
import { Card } from '#/core/ui/Card'
import { CardSkeletons } from '#/core/ui/CardSkeletons'
import { EmptyState } from '#/core/ui/EmptyState'
import { Loaded } from '#/core/ui/Loaded'
import { useToday } from '#/core/useToday'
import { formatNotificationTime } from '../notificationKinds'
import { BroadcastDetail } from './BroadcastDetail'
import { type BroadcastAudience, type NotificationBroadcast, type SentBroadcast, sentBroadcastsQuery } from './broadcasts/broadcasts'

const AUDIENCE_LABELS: Record<BroadcastAudience, string> = {
  all: 'Hammaga',
  branches: 'Filiallarga',
  users: 'Tanlangan xodimlarga',
}

/**
 * What the director has sent to many, and how many have read it. Another value of `refresh` reads it again. An opened one is a step of its
 * own in the history: the phone's back button leads to the list.
 */
export function BroadcastSentList({ refresh }: { refresh: number }) {
  const navigate = useNavigate()
  const { pathname, state } = useLocation()
  const opened: NotificationBroadcast | undefined = state?.broadcast
  const close = () => void (hasPageBehind() ? navigate(-1) : navigate(pathname, { replace: true }))
  return opened ? (
    <BroadcastDetail broadcast={opened} onBack={close} />
  ) : (
    <SentList refresh={refresh} onOpen={(broadcast) => void navigate(pathname, { state: { broadcast } })} />
  )
}

function SentList({ refresh, onOpen }: { refresh: number; onOpen: (broadcast: NotificationBroadcast) => void }) {
  const query = useQuery(sentBroadcastsQuery(refresh))
  return (
    <Loaded query={query} waiting={<CardSkeletons heights={['h-96']} />}>
      {(broadcasts) => (
        <Card className="overflow-clip p-0">
          {broadcasts.length === 0 && <EmptyState icon={Send} title="Hali xabar yuborilmagan" />}
          {broadcasts.map((broadcast) => (
            <SentRow key={broadcast.id} broadcast={broadcast} onOpen={() => onOpen(broadcast)} />
          ))}
        </Card>
      )}
    </Loaded>
  )
}

function SentRow({ broadcast, onOpen }: { broadcast: SentBroadcast; onOpen: () => void }) {
  const { title, importance, created_at, audience_type, total, read } = broadcast
  const today = useToday()
  return (
    <button
      type="button"
      onClick={onOpen}
      className="grid min-h-16 w-full gap-1 border-t px-4 py-3 text-left -outline-offset-2 first:border-t-0 active:bg-sunken"
    >
      <span className="flex flex-wrap items-baseline gap-x-2">
        <span className="line-clamp-2 min-w-0 shrink-0 max-w-full font-semibold wrap-anywhere">{title}</span>
        {importance === 'high' && (
          <Badge tone="destructive" className="shrink-0">
            Muhim
          </Badge>
        )}
        <span className="ml-auto shrink-0 text-ink-3 text-xs">{formatNotificationTime(created_at, today)}</span>
      </span>
      <span className="flex flex-wrap justify-between gap-x-3 text-ink-2 text-sm">
        <span>
          {AUDIENCE_LABELS[audience_type]} · {total} kishi
        </span>
        <span className="font-medium">
          {read ?? '—'}/{total} o'qidi
        </span>
      </span>
    </button>
  )
}
