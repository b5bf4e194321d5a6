import { Banknote, Check, Gift, Undo2 } from 'lucide-react'
import type { Ref } from 'react'
import { type DayKey, formatDateDmy } from '#/core/days'
import { toAmount } from '#/core/money'
import { formatUz } from '#/core/numberFormat'
import { Badge, type Tone } from '#/core/ui/Badge'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { SpacedAmount } from '../../SpacedAmount'
import { type CycleStatus, cycleLabel, type RatedCycle, SALARY_STATUS_LABELS } from '../../salaryBoard'
import { CycleDayStrip } from '../CycleDayStrip'
import { CycleFigures } from '../CycleFigures'

const TONES: Record<CycleStatus, Tone> = {
  full: 'success',
  marked: 'primary',
  partial: 'warning',
  nobase: 'neutral',
  unpaid: 'destructive',
}

type CycleActions = {
  onPay: (cycle: RatedCycle) => void
  onMark: (cycle: RatedCycle, paid: boolean) => void
  /** Without it no bonus can be given here. */
  onBonus?: () => void
  isMarking: boolean
}

type CycleCardProps = {
  ref?: Ref<HTMLLIElement>
  cycle: RatedCycle
  today: DayKey
  isExpanded: boolean
  /** Given while cycles are being chosen. */
  isSelected?: boolean
  onPress: () => void
  /** Only for who may manage wages. */
  actions?: CycleActions
}

export function CycleCard({ ref, cycle, today, isExpanded, isSelected, onPress, actions }: CycleCardProps) {
  const { st } = cycle
  return (
    <li
      ref={ref}
      className={classes(
        'card grid grid-cols-1 gap-3 p-0',
        st.current && 'border-primary',
        isSelected && 'outline-2 outline-primary -outline-offset-1',
      )}
    >
      <button
        type="button"
        aria-pressed={isSelected}
        aria-expanded={isSelected === undefined ? isExpanded : undefined}
        onClick={onPress}
        className={classes('grid grid-cols-1 gap-2.5 rounded-card p-4 text-left', isExpanded && 'pb-0')}
      >
        <span className="flex items-start gap-3">
          {isSelected !== undefined && (
            <span
              aria-hidden
              className={classes(
                'mt-px grid size-5.5 shrink-0 place-items-center rounded-md border',
                isSelected ? 'border-primary bg-primary text-white' : 'border-edge',
              )}
            >
              {isSelected && <Check strokeWidth={3} className="size-4" />}
            </span>
          )}
          <span className="min-w-0 flex-1">
            <span className="block font-semibold">{cycleLabel(cycle)}</span>
            <span className="mt-1 flex items-start justify-between gap-3">
              <span className="text-ink-3 text-sm">
                {cycle.is_old ? '…' : cycle.worked_days.length} kun ishlagan{st.current && ' · joriy davr'}
              </span>
              <span className="grid shrink-0 justify-items-end gap-1">
                <Badge tone={TONES[st.status]}>{SALARY_STATUS_LABELS[st.status]}</Badge>
                <CycleBalance cycle={cycle} />
              </span>
            </span>
          </span>
        </span>
        <CycleDayStrip cycle={cycle} today={today} />
      </button>
      {isExpanded && <CycleDetails cycle={cycle} actions={actions} />}
    </li>
  )
}

function CycleBalance({ cycle: { st } }: { cycle: RatedCycle }) {
  if (st.remaining > 0) return <span className="amount font-bold text-destructive">−{formatUz(Math.round(st.remaining))}</span>
  if (st.overpaid > 0) return <span className="amount font-bold text-warning">+{formatUz(Math.round(st.overpaid))}</span>
  return <span className="amount font-bold">{formatUz(Math.round(st.paid))}</span>
}

function CycleDetails({ cycle, actions }: { cycle: RatedCycle; actions?: CycleActions }) {
  const { st } = cycle
  const withheld = toAmount(cycle.ushlanma)
  const bonus = toAmount(cycle.bonus)
  return (
    <div className="grid grid-cols-1 gap-3 px-4 pb-4">
      <CycleFigures
        figures={[
          { label: 'Baza', value: toAmount(cycle.base) },
          { label: "To'langan", value: st.paid },
          { label: 'Qoldi', value: st.remaining },
          { label: 'Ortiq', value: st.overpaid },
        ]}
      />
      {(withheld > 0 || bonus > 0) && (
        <p className="text-ink-2 text-sm">
          {withheld > 0 && (
            <>
              Qarzdan ushlangan: <SpacedAmount value={withheld} unit="so'm" />.{' '}
            </>
          )}
          {bonus > 0 && (
            <>
              Shu davrda bonus berilgan: <SpacedAmount value={bonus} unit="so'm" /> (alohida).
            </>
          )}
        </p>
      )}
      {st.status === 'marked' && (
        <div className="tone-primary rounded-field px-3 py-2 text-sm">
          <p>
            To'langan deb belgilangan{cycle.marked_by_name && `: ${cycle.marked_by_name}`}
            {cycle.marked_at && `, ${formatDateDmy(cycle.marked_at.slice(0, 10))}`}. Xarajat yozilmagan.
          </p>
          {cycle.note && <p className="wrap-anywhere">Izoh: {cycle.note}</p>}
        </div>
      )}
      {actions && <CycleButtons cycle={cycle} {...actions} />}
    </div>
  )
}

function CycleButtons({ cycle, onPay, onMark, onBonus, isMarking }: CycleActions & { cycle: RatedCycle }) {
  const { st } = cycle
  const isMarked = st.status === 'marked'
  return (
    <div className="flex flex-wrap gap-2 *:flex-auto">
      {!isMarked && (
        <Button variant={st.status === 'full' ? 'outline' : 'primary'} size="small" onClick={() => onPay(cycle)}>
          <Banknote aria-hidden /> {st.remaining > 0 ? "To'lash" : "Yana to'lash"}
        </Button>
      )}
      {!isMarked && st.remaining > 0 && (
        <Button variant="outline" size="small" disabled={isMarking} onClick={() => onMark(cycle, true)}>
          <Check aria-hidden /> To'langan deb belgilash
        </Button>
      )}
      {isMarked && (
        <Button variant="outline" size="small" disabled={isMarking} onClick={() => onMark(cycle, false)}>
          <Undo2 aria-hidden /> Belgini olib tashlash
        </Button>
      )}
      {st.current && onBonus && (
        <Button variant="quiet" size="small" onClick={onBonus}>
          <Gift aria-hidden /> Bonus
        </Button>
      )}
    </div>
  )
}
