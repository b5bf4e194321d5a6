/*
 * Shows the history of one unit in a dialog, as a list of events with icon, time, branches, person
 * and note. The caller controls it through `unit`: a value opens it and undefined closes it. The
 * events are read by the unit's id once there is a unit to show, and the kind of an event decides
 * both its look and which branch is named.
 */
import { useQuery } from '@tanstack/react-query'
import { ArrowLeftRight, CircleHelp, Hash, type LucideIcon, PackagePlus, ShoppingBag, Undo2 } from 'lucide-react'
import type { Database } from '#/core/backend/database'
import { formatDateTime } from '#/core/days'
import { useBranchNames } from '#/core/query/referenceData'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Loaded } from '#/core/ui/Loaded'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../../bonusFigures'
import { useSellers } from '../../campaigns/useSellers'
import { serialEventsQuery } from './serialQueries'

type SerialEvent = Database['public']['Tables']['motivation_serial_events']['Row']

/**
 * Typed by the event kinds of the database, so a kind added to those types doesn't compile until
 * it has an entry here.
 */
const SERIAL_EVENT_KINDS: Record<SerialEvent['event_type'], { label: string; icon: LucideIcon; ink: string }> = {
  created: { label: 'Yaratildi', icon: PackagePlus, ink: 'text-primary' },
  transferred: { label: "Filialga o'tkazildi", icon: ArrowLeftRight, ink: 'text-gold-ink' },
  sold: { label: 'Sotildi', icon: ShoppingBag, ink: 'text-success' },
  returned: { label: 'Qaytarildi', icon: Undo2, ink: 'text-warning' },
  cancelled: { label: 'Bekor qilindi', icon: Undo2, ink: 'text-destructive' },
}

/**
 * Just the two fields the dialog reads, so that a caller needn't hold a whole database row.
 */
export type ShownUnit = { id: string; serial_no: number }

type SerialHistoryDialogProps = {
  /** None closes the dialog. */
  unit: ShownUnit | undefined
  onClose: () => void
  medicineName: string
  /**
   * Left out, it hides the bonus line; 0 is still shown.
   */
  bonusPerUnit?: number
}

/** What happened to one unit. */
export function SerialHistoryDialog({ unit, onClose, medicineName, bonusPerUnit }: SerialHistoryDialogProps) {
  // `open` follows `unit`, but the title and the events follow this value, so that the content
  // doesn't vanish with the unit while the dialog closes.
  const shown = useLastShown(unit)
  return (
    <Dialog open={unit !== undefined} onOpenChange={onClose}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle className="wrap-anywhere">
            <Hash aria-hidden className="mr-1.5 inline size-5 -translate-y-0.5 text-primary" />
            {medicineName || 'Motiv'} · №{shown?.serial_no ?? '—'}
          </DialogTitle>
        </DialogHeader>
        {bonusPerUnit !== undefined && (
          <p className="flex justify-between gap-3">
            <span className="text-ink-3">Bonus / dona</span>
            <span className="amount font-semibold">{formatBonus(bonusPerUnit)} so'm</span>
          </p>
        )}
        {shown && <SerialEvents serialId={shown.id} />}
      </DialogContent>
    </Dialog>
  )
}

/**
 * Rendered just when there is a unit, so the query doesn't run without an id.
 */
function SerialEvents({ serialId }: { serialId: string }) {
  const events = useQuery(serialEventsQuery(serialId))
  return (
    <Loaded query={events}>
      {(found) =>
        found.length === 0 ? (
          <p className="py-6 text-center text-ink-3">Tarix bo'sh</p>
        ) : (
          <ol className="grid gap-4 pb-2">
            {found.map((event) => (
              <SerialEventItem key={event.id} event={event} />
            ))}
          </ol>
        )
      }
    </Loaded>
  )
}

/** A kind that the backend has learned since is named as it is stored. */
const kindOf = (type: string) =>
  Object.hasOwn(SERIAL_EVENT_KINDS, type)
    ? SERIAL_EVENT_KINDS[type as SerialEvent['event_type']]
    : { label: type, icon: CircleHelp, ink: 'text-ink-3' }

/**
 * Person and note appear when the event has them; the branches are left to `EventBranches`.
 */
function SerialEventItem({ event }: { event: SerialEvent }) {
  const sellerOf = useSellers()
  // Renamed to a capital letter because JSX takes a lowercase tag for an HTML element.
  const { label, icon: Icon, ink } = kindOf(event.event_type)
  return (
    <li className="flex gap-3">
      <span className={classes('grid size-9 shrink-0 place-items-center rounded-full bg-sunken', ink)}>
        <Icon aria-hidden className="size-4.5" />
      </span>
      <div className="min-w-0 text-sm wrap-anywhere">
        <p className={classes('font-semibold text-base', ink)}>{label}</p>
        <p className="text-ink-3">{formatDateTime(event.created_at)}</p>
        <EventBranches event={event} />
        {event.actor_id && <p>Kim: {sellerOf(event.actor_id).name}</p>}
        {event.note && <p className="italic">"{event.note}"</p>}
      </div>
    </li>
  )
}

/**
 * A transfer names both branches, from and to; other kinds name one at most.
 */
function EventBranches({ event: { event_type, from_branch_id, to_branch_id } }: { event: SerialEvent }) {
  const names = useBranchNames()
  // A missing id and one without a known name both end up as a dash.
  const nameOf = (id: string | null) => names.get(id ?? '') ?? '—'
  if (event_type === 'transferred') {
    return (
      <p>
        Qayerdan: {nameOf(from_branch_id)} → <span className="text-gold-ink">{nameOf(to_branch_id)}</span>
      </p>
    )
  }
  // A return names the branch it came from and a cancellation names none. The rest, such as
  // created, sold or an unknown kind, name the branch in `to_branch_id`.
  const branchId = event_type === 'returned' ? from_branch_id : event_type === 'cancelled' ? null : to_branch_id
  // Without a branch the line is left out, whereas a transfer would show a dash.
  return branchId && <p>Filial: {nameOf(branchId)}</p>
}
