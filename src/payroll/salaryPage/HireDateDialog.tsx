import { CircleHelp } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, formatDateDmy, parseYmd } from '#/core/days'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { classes } from '#/core/ui/classes'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { EmptyState } from '#/core/ui/EmptyState'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { notify, toast } from '#/core/ui/toast'
import { useIsSettled } from '#/core/ui/useIsSettled'
import { setHireDay } from '../hireDay'
import { SpacedAmount } from '../SpacedAmount'
import type { BoardEmployee } from '../salaryBoard'

type HireDateDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Those without a hire day. */
  employees: readonly BoardEmployee[]
  /** Who stands first. */
  focusedId: string | null
  today: DayKey
  onChanged: () => void
}

/** Asks since when people work here: from that day on they are paid for thirty days each time. */
export function HireDateDialog({ open, onOpenChange, employees, focusedId, today, onChanged }: HireDateDialogProps) {
  const isFocused = ({ user_id }: BoardEmployee) => user_id === focusedId
  const inOrder = [...employees.filter(isFocused), ...employees.filter((emp) => !isFocused(emp))]
  const isSettled = useIsSettled(inOrder.map(({ user_id }) => ({ id: user_id })))
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <CircleHelp aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-destructive" />
            Kelgan kuni belgilanmagan
          </DialogTitle>
          <DialogDescription>
            Bu xodimlarning oyligi hozircha <b>kalendar oyi</b> bo'yicha hisoblanmoqda. Kelgan kunini tasdiqlasangiz, shu sanadan boshlab 30
            kunlik davrlarga o'tadi va eski to'lovlari avtomatik bog'lanadi.
          </DialogDescription>
        </DialogHeader>
        {inOrder.length === 0 && <EmptyState title="Hammasi belgilangan ✓" />}
        <ul className="grid gap-3">
          {inOrder.map((emp) => (
            <HireDayRow key={emp.user_id} emp={emp} isFocused={isFocused(emp)} isSettled={isSettled} today={today} onChanged={onChanged} />
          ))}
        </ul>
      </DialogContent>
    </Dialog>
  )
}

type HireDayRowProps = { emp: BoardEmployee; isFocused: boolean; isSettled: boolean; today: DayKey; onChanged: () => void }

/** Its day stays while others are confirmed. */
function HireDayRow({ emp, isFocused, isSettled, today, onChanged }: HireDayRowProps) {
  const [chosen, setChosen] = useState<DayKey | ''>()
  const day = chosen ?? emp.first_att ?? ''
  const { save, isSaving } = useSaveOnce((hireDay: DayKey) => setHireDay(emp.user_id, hireDay))

  async function confirm() {
    const result = await save(day)
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    notify.success(`${emp.ism}: kelgan kuni ${formatDateDmy(day)}`, { description: 'Endi 30 kunlik davrlar shu sanadan hisoblanadi' })
    onChanged()
  }

  return (
    <li className={isFocused ? 'card grid gap-2 border-primary' : 'card grid gap-2'}>
      <div>
        <p className="font-semibold wrap-anywhere">{emp.ism}</p>
        <p className="text-ink-3 text-sm">
          {emp.branch_nom || '—'} ·{' '}
          {toAmount(emp.baza) > 0 ? (
            <>
              Baza <SpacedAmount value={emp.baza} />
            </>
          ) : (
            <span className="text-warning">maosh belgilanmagan</span>
          )}
        </p>
      </div>
      <p className="text-sm">
        {emp.first_att ? (
          <>
            Birinchi Keldim: <b>{formatDateDmy(emp.first_att)}</b>
          </>
        ) : (
          "Davomat yo'q (telefoni bo'lmasligi mumkin) — sanani o'zingiz tanlang"
        )}
      </p>
      <div className="flex flex-wrap gap-2 *:flex-[1_1_11rem]">
        <DayPicker aria-label={`${emp.ism}: kelgan kuni`} value={day} onChange={setChosen} last={parseYmd(today)} />
        <div className={classes('grid', !isSettled && 'resting')}>
          <Button busy={isSaving} disabled={!day} onClick={confirm}>
            Tasdiqlash
          </Button>
        </div>
      </div>
    </li>
  )
}
