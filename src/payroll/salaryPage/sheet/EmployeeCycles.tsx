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

/** All pay cycles of an employee. Old ones can be marked as paid together. */
export function EmployeeCycles({ row, today, canManage, isHalfDone, onPay, onBonus, onChanged }: EmployeeCyclesProps) {
  const cycles = useWorkedDays(row.cycles)
  const due = findDueCycle(row, isHalfDone)
  const [selected, setSelected] = useState<readonly string[] | null>(null)
  const [note, setNote] = useState('')
  const open = cycles.filter(isOpen)
  const ended = open.filter(({ st }) => st.ended)
  const older = ended.filter(({ id }) => !row.owed.some((cycle) => cycle.id === id))

  // Whom the list calls unpaid for old periods alone would be paid the running one for them.
  const first = due ?? (older.length > 0 ? undefined : (row.currentCycle ?? row.cycles[0]))
  const [expanded, setExpanded] = useState(first?.id)
  const [dueId, setDueId] = useState(due?.id)
  if (due && due.id !== dueId) {
    // The one before it has been paid.
    setDueId(due.id)
    setExpanded(due.id)
  }

  // The running one stands above it, and looks unpaid as well.
  const dueCard = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (due?.id) dueCard.current?.scrollIntoView({ block: 'nearest' })
  }, [due?.id])

  // Others may have paid one of them in the meantime.
  const marked = open.filter(({ id }) => selected?.includes(id))

  const { save, isSaving: isMarking } = useSaveOnce(markCyclesPaid)

  function stopSelecting() {
    setSelected(null)
    setNote('')
  }
  async function mark(marking: Marking) {
    if (marking.ids.length === 0) return
    const result = await save(marking)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    if (marking.paid) {
      notify.success(`${marking.ids.length} ta davr "to'langan" deb belgilandi`, { description: "Xarajat yozilmadi, kassa o'zgarmadi" })
    } else notify.success('Belgi olib tashlandi')
    stopSelecting()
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
        {canManage && !selected && older.length > 0 && (
          <Notice tone="warning" title={`${older.length} ta davr hisobi ochilguncha tugagan`} action={markOld(older)}>
            Ular o'z vaqtida to'langan bo'lsa, belgilab qo'ying: qayta to'lanmaydi.
          </Notice>
        )}
        {canManage && !selected && open.length > 0 && older.length === 0 && markOld(ended)}
        <ul className="grid gap-3">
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
        <DialogFooter className="flex-col sm:flex-col">
          <div className="flex items-center gap-2">
            <p className="min-w-0 flex-1">
              <b>{marked.length}</b> ta davr tanlandi · <SpacedAmount value={sumMoney(marked.map(({ st }) => st.remaining))} unit="so'm" />
            </p>
            <Button variant="quiet" size="small" onClick={() => setSelected(open.map(({ id }) => id))}>
              Hammasi
            </Button>
            <Button variant="link" size="icon" aria-label="Tanlashni bekor qilish" onClick={stopSelecting}>
              <X aria-hidden />
            </Button>
          </div>
          <Input
            aria-label="Izoh"
            placeholder="Izoh (ixtiyoriy): masalan, naqd berilgan, yozilmagan edi"
            value={note}
            onChange={(event) => setNote(event.target.value)}
          />
          <Button
            busy={isMarking}
            disabled={marked.length === 0}
            onClick={() => mark({ ids: marked.map(({ id }) => id), paid: true, note })}
          >
            To'langan deb belgilash
          </Button>
          <p className="text-center text-ink-3 text-sm">Xarajat yozilmaydi, kassadan pul chiqmaydi — faqat belgi.</p>
        </DialogFooter>
      )}
    </>
  )
}
