import { X } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { DialogFooter } from '#/core/ui/Dialog'
import { Input } from '#/core/ui/form/Input'
import { Notice } from '#/core/ui/Notice'
import { notify, toast } from '#/core/ui/toast'
import { SpacedAmount } from '../../SpacedAmount'
import { isOpenCycle, type RatedCycle, type SalaryBoardRow } from '../../salaryBoard'
import { useWorkedDays } from '../boardQuery'
import { CycleDayLegend } from '../CycleDayStrip'
import { CycleCard } from './CycleCard'
import { type Marking, markCyclesPaid } from './markCycles'

type EmployeeCyclesProps = {
  row: SalaryBoardRow
  today: DayKey
  canManage: boolean
  /** Whether its payment was left half way, so that it goes on there. */
  isHalfDone: (cycle: RatedCycle) => boolean
  onPay: (cycle: RatedCycle) => void
  onBonus?: () => void
  onChanged: () => void
}

const isOpen = ({ st }: RatedCycle) => isOpenCycle(st)

/** The one to pay first: the oldest that is owed. Where the ended ones had no salary, the oldest of them waits to be paid. */
const findDueCycle = ({ cycles, owed, status }: SalaryBoardRow, isHalfDone: EmployeeCyclesProps['isHalfDone']) =>
  cycles.findLast((cycle) => isHalfDone(cycle) || owed.includes(cycle) || (status === 'nobase' && cycle.st.ended && cycle.st.paid === 0))

/** Which card is open: at first that of `first`, and when another cycle has become due, that one's. */
function useExpandedCard(due: RatedCycle | undefined, first: RatedCycle | undefined) {
  const [expanded, setExpanded] = useState(first?.id)
  const [dueId, setDueId] = useState(due?.id)
  if (due && due.id !== dueId) {
    setDueId(due.id)
    setExpanded(due.id)
  }
  return [expanded, setExpanded] as const
}

/** All pay cycles of an employee. Old ones can be marked as paid together. */
export function EmployeeCycles({ row, today, canManage, isHalfDone, onPay, onBonus, onChanged }: EmployeeCyclesProps) {
  const cycles = useWorkedDays(row.cycles)
  const open = cycles.filter(isOpen)
  const ended = open.filter(({ st }) => st.ended)
  const beforeBooks = ended.filter(({ id }) => !row.owed.some((cycle) => cycle.id === id))

  const due = findDueCycle(row, isHalfDone)
  // Where only cycles from before these books are open, none is shown: the running one would be paid in their place.
  const first = due ?? (beforeBooks.length > 0 ? undefined : (row.currentCycle ?? row.cycles[0]))
  const [expanded, setExpanded] = useExpandedCard(due, first)
  const dueCard = useRef<HTMLLIElement>(null)
  useEffect(() => {
    // The running cycle stands above it, and looks unpaid as well.
    if (due?.id) dueCard.current?.scrollIntoView({ block: 'nearest' })
  }, [due?.id])

  const [selected, setSelected] = useState<readonly string[] | null>(null)
  const { save, isSaving: isMarking } = useSaveOnce(markCyclesPaid)

  async function mark(marking: Marking) {
    const result = await save(marking)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    if (marking.paid) {
      notify.success(`${marking.ids.length} ta davr "to'langan" deb belgilandi`, { description: "Xarajat yozilmadi, kassa o'zgarmadi" })
    } else notify.success('Belgi olib tashlandi')
    setSelected(null)
    onChanged()
  }
  function press(cycle: RatedCycle) {
    const { id } = cycle
    if (selected && isOpen(cycle)) setSelected(selected.includes(id) ? selected.filter((other) => other !== id) : [...selected, id])
    else setExpanded(expanded === id ? undefined : id)
  }

  const markOld = (old: readonly RatedCycle[]) => (
    <Button variant="quiet" size="small" onClick={() => setSelected(old.map(({ id }) => id))}>
      Eski davrlarni belgilash
    </Button>
  )

  return (
    <>
      <div className="grid gap-3">
        <CycleDayLegend />
        {canManage && !selected && beforeBooks.length > 0 && (
          <Notice tone="warning" title={`${beforeBooks.length} ta davr hisobi ochilguncha tugagan`} action={markOld(beforeBooks)}>
            Ular o'z vaqtida to'langan bo'lsa, belgilab qo'ying: qayta to'lanmaydi.
          </Notice>
        )}
        {canManage && !selected && open.length > 0 && beforeBooks.length === 0 && markOld(ended)}
        {/* With room below, or "To'lash" would lie where its dialog has the button that pays, and a quick second tap is not heard there. */}
        <ul className="grid gap-3 pb-21 *:scroll-mb-26">
          {cycles.map((cycle) => (
            <CycleCard
              key={cycle.id}
              ref={cycle.id === due?.id ? dueCard : undefined}
              cycle={cycle}
              today={today}
              isExpanded={!selected && expanded === cycle.id}
              isSelected={selected && isOpen(cycle) ? selected.includes(cycle.id) : undefined}
              onPress={() => press(cycle)}
              actions={canManage ? { onPay, onBonus, isMarking, onMark: ({ id }, paid) => mark({ ids: [id], paid, note: '' }) } : undefined}
            />
          ))}
        </ul>
      </div>
      {selected && (
        <MarkingFooter
          cycles={open.filter(({ id }) => selected.includes(id))} // others may have paid one of them meanwhile
          isMarking={isMarking}
          onSelectAll={() => setSelected(open.map(({ id }) => id))}
          onCancel={() => setSelected(null)}
          onMark={mark}
        />
      )}
    </>
  )
}

type MarkingFooterProps = {
  cycles: readonly RatedCycle[]
  isMarking: boolean
  onSelectAll: () => void
  onCancel: () => void
  onMark: (marking: Marking) => void
}

function MarkingFooter({ cycles, isMarking, onSelectAll, onCancel, onMark }: MarkingFooterProps) {
  const [note, setNote] = useState('')
  return (
    <DialogFooter className="flex-col sm:flex-col">
      <div className="flex items-center gap-2">
        <p className="min-w-0 flex-1">
          <b>{cycles.length}</b> ta davr tanlandi · <SpacedAmount value={sumMoney(cycles.map(({ st }) => st.remaining))} unit="so'm" />
        </p>
        <Button variant="quiet" size="small" onClick={onSelectAll}>
          Hammasi
        </Button>
        <Button variant="link" size="icon" aria-label="Tanlashni bekor qilish" onClick={onCancel}>
          <X aria-hidden />
        </Button>
      </div>
      <Input
        aria-label="Izoh"
        placeholder="Izoh (ixtiyoriy): masalan, naqd berilgan, yozilmagan edi"
        value={note}
        onChange={(event) => setNote(event.target.value)}
      />
      <Button busy={isMarking} disabled={cycles.length === 0} onClick={() => onMark({ ids: cycles.map(({ id }) => id), paid: true, note })}>
        To'langan deb belgilash
      </Button>
      <p className="text-center text-ink-3 text-sm">Xarajat yozilmaydi, kassadan pul chiqmaydi — faqat belgi.</p>
    </DialogFooter>
  )
}
