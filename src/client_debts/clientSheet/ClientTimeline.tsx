import { ArrowDown, ArrowUp, CalendarClock, MessageSquareText, Share2, Trash2, UserRoundCog } from 'lucide-react'
import { formatDateTime } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { Badge, type Tone } from '#/core/ui/Badge'
import { classes } from '#/core/ui/classes'
import { RowActions } from '#/core/ui/RowActions'
import type { RowAction } from '#/core/ui/recordColumns'
import { SMS_STATUSES } from '#/messaging/smsStatus'
import { type ClientTimelineEntry, isDelivered } from './timeline'

type ClientTimelineProps = {
  entries: readonly ClientTimelineEntry[]
  onOpenSms: (entry: ClientTimelineEntry) => void
  onShare: (entry: ClientTimelineEntry) => void
  /** Only for who may delete. */
  onDelete?: (entry: ClientTimelineEntry) => void
}

export function ClientTimeline({ entries, ...actions }: ClientTimelineProps) {
  return (
    <ol>
      {entries.map((entry) => (
        <ClientTimelineRow key={entry.id} entry={entry} {...actions} />
      ))}
    </ol>
  )
}

function signOf({ kind, label }: ClientTimelineEntry): { icon: typeof ArrowDown; tone: Tone } {
  if (kind === 'in') return { icon: ArrowDown, tone: 'success' }
  if (kind === 'out') return { icon: ArrowUp, tone: 'destructive' }
  if (kind === 'sms') return { icon: MessageSquareText, tone: 'primary' }
  return { icon: label.startsWith('Muddat') ? CalendarClock : UserRoundCog, tone: 'neutral' }
}

function ClientTimelineRow({ entry, onOpenSms, onShare, onDelete }: { entry: ClientTimelineEntry } & Omit<ClientTimelineProps, 'entries'>) {
  const { kind, rawId, label, sms, amount, method, who, note, date } = entry
  const { icon: Icon, tone } = signOf(entry)
  const details = [formatDateTime(date), method, who !== '—' && who].filter(Boolean).join(' · ')
  const actions: RowAction[] = []
  if (kind === 'out') actions.push({ label: 'Ulashish', icon: Share2, onClick: () => onShare(entry) })
  if (onDelete && (kind === 'in' || kind === 'out')) {
    actions.push({ label: "O'chirish", icon: Trash2, destructive: true, onClick: () => onDelete(entry) })
  }
  return (
    <li
      data-highlight-id={kind === 'out' ? rawId : undefined}
      className="relative flex gap-3 py-2.5 before:absolute before:inset-y-0 before:left-4.5 before:w-px before:bg-line first:before:top-4 last:before:bottom-[calc(100%-1rem)]"
    >
      <span className={classes('relative grid size-9 shrink-0 place-items-center rounded-full ring-4 ring-surface', `tone-${tone}`)}>
        <Icon aria-hidden size={18} />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-baseline justify-between gap-x-3">
          {sms ? (
            <button type="button" onClick={() => onOpenSms(entry)} className="text-left font-semibold after:absolute after:inset-0">
              {label}
            </button>
          ) : (
            <p className="font-semibold">{label}</p>
          )}
          {amount !== undefined && (
            <p className={classes('amount font-bold', kind === 'in' ? 'text-success' : 'text-destructive')}>
              {kind === 'in' ? '−' : '+'}
              {formatUz(amount)} so'm
            </p>
          )}
          {sms && (
            <Badge tone={SMS_STATUSES[sms.status].tone}>
              {isDelivered(sms) ? 'yetkazildi' : SMS_STATUSES[sms.status].label.toLowerCase()}
            </Badge>
          )}
        </div>
        <p className="text-ink-3 text-sm wrap-anywhere">{details}</p>
        {note && <p className="text-sm wrap-anywhere">{note}</p>}
      </div>
      <RowActions of={`${label} ${formatDateTime(date)}`} actions={actions} className="-my-1 -mr-2" />
    </li>
  )
}
