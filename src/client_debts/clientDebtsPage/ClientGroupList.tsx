import { Phone, Share2 } from 'lucide-react'
import type { DayKey } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { formatUzPhone } from '#/core/phone'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { EmptyState } from '#/core/ui/EmptyState'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { RowName } from '#/core/ui/RowName'
import { ShowMoreButton } from '#/core/ui/ShowMoreButton'
import { useRenderLimit } from '#/core/ui/useRenderLimit'
import { useRoom } from '#/core/ui/useRoom'
import type { ClientGroup } from '../clientDebts'
import { ClientTile } from './ClientTile'
import { DueBadge } from './DueBadge'

type ClientGroupListProps = {
  groups: readonly ClientGroup[]
  onOpen: (group: ClientGroup) => void
  onShare?: (group: ClientGroup) => void
  today: DayKey
  branchName: (branchId: string) => string
  showBranch: boolean
  emptyText?: string
}

const LAST_DELAYED = 13
/** Fills whole lines of one, two or three cards. */
const CARDS_IN_PART = 12
const USUAL_HEIGHT = 110

/** The clients of a tab: rows of one card on phones, cards of their own where they stand side by side. */
export function ClientGroupList({ groups, emptyText = 'Mijozlar topilmadi', ...card }: ClientGroupListProps) {
  const { visible, remaining, showMore } = useRenderLimit(groups, undefined, groups.length)
  if (groups.length === 0) return <EmptyState title={emptyText} />
  const parts = Array.from({ length: Math.ceil(visible.length / CARDS_IN_PART) }, (_, part) => part * CARDS_IN_PART)
  return (
    <div className="grid gap-2">
      <div className="grid gap-2 max-md:gap-0 max-md:overflow-clip max-md:rounded-card max-md:border max-md:bg-surface">
        {parts.map((start) => (
          <ClientCards key={start} groups={visible.slice(start, start + CARDS_IN_PART)} start={start} {...card} />
        ))}
      </div>
      <ShowMoreButton remaining={remaining} onClick={showMore} />
    </div>
  )
}

type CardOptions = Omit<ClientGroupListProps, 'groups' | 'emptyText'>

/** Some of the cards; far out of sight only their room is kept. */
function ClientCards({ groups, start, ...card }: CardOptions & { groups: readonly ClientGroup[]; start: number }) {
  const { part, room } = useRoom<HTMLUListElement>(groups.length, USUAL_HEIGHT, start === 0)
  return (
    <ul
      ref={part}
      style={{ height: room }}
      className="grid content-start gap-2 max-md:gap-0 max-md:not-first:border-t md:grid-cols-2 xl:grid-cols-3"
    >
      {room === undefined &&
        groups.map((group, position) => (
          <ClientCard key={group.gid} group={group} delay={Math.min(start + position, LAST_DELAYED) * 20} {...card} />
        ))}
    </ul>
  )
}

type ClientCardProps = CardOptions & { group: ClientGroup; delay: number }

function ClientCard({ group, delay, onOpen, onShare, today, branchName, showBranch }: ClientCardProps) {
  const { client_name, phone, branch_id, total, paid, remaining } = group
  const share = total > 0 ? Math.min(100, Math.round((paid / total) * 100)) : 0
  return (
    <li
      data-highlight-id={group.gid}
      className="relative flex animate-fade-in gap-3 px-4 py-3 [animation-fill-mode:backwards] max-md:not-first:border-t md:rounded-card md:border md:bg-surface"
      style={{ animationDelay: `${delay}ms` }}
    >
      <ClientTile client={group} />
      <div className="min-w-0 flex-1">
        <div className="flex items-start gap-2">
          <div className="min-w-0 flex-1">
            <RowName onOpen={() => onOpen(group)}>
              <span className="line-clamp-2">{client_name}</span>
            </RowName>
          </div>
          {onShare && (
            <Button
              variant="link"
              size="icon"
              aria-label={`Ulashish: ${client_name}`}
              title="Ulashish"
              onClick={() => onShare(group)}
              className="z-10 -my-2.75 -mr-3 text-ink-3"
            >
              <Share2 aria-hidden />
            </Button>
          )}
        </div>
        <p className="text-ink-3 text-sm wrap-anywhere">
          {phone ? (
            <span className="amount">
              <Phone aria-hidden size={13} className="mr-1 inline -translate-y-px" />
              {formatUzPhone(phone) || phone}
            </span>
          ) : (
            "telefon yo'q"
          )}
          {showBranch && ` · ${branchName(branch_id)}`}
        </p>
        <div className="mt-1 flex flex-wrap items-center justify-between gap-x-3 gap-y-1">
          <p className={classes('font-bold text-lg', remaining > 0 ? 'text-destructive' : 'text-success')}>
            <span className="amount">{formatUz(remaining > 0 ? remaining : paid)}</span>{' '}
            <span className="font-medium text-ink-3 text-xs">{remaining > 0 ? 'qoldiq' : "to'langan"}</span>
          </p>
          <DueBadge client={group} today={today} />
        </div>
        {share > 0 && <ProgressBar percent={share} color={share === 100 ? 'success' : 'primary'} className="mt-1.5" />}
      </div>
    </li>
  )
}
