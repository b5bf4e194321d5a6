import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { addDays, type DayKey, formatDateDmy, periodStart } from '#/core/days'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Button } from '#/core/ui/Button'
import { Chip } from '#/core/ui/Chip'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Checkbox } from '#/core/ui/form/Checkbox'
import { Loaded } from '#/core/ui/Loaded'
import { ProgressBar } from '#/core/ui/ProgressBar'
import { notify } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { RESEND_MAX_DAYS, resendDays, salesDaysQuery } from './resendReports'

type Run = { total: number; done: number; failed?: readonly DayKey[] }

/** For a director who was not told of some days. It cannot be closed while the reports go out. */
export function ResendPastReportsDialog({ branchId, onClose }: { branchId: string; onClose: () => void }) {
  const [chosen, setChosen] = useState<readonly DayKey[]>([])
  const [isAsking, setIsAsking] = useState(false)
  const [run, setRun] = useState<Run>()
  const isSending = run !== undefined && !run.failed

  async function send() {
    setIsAsking(false)
    const total = chosen.length
    setRun({ total, done: 0 })
    const failed = await resendDays(branchId, chosen, (done) => setRun({ total, done }))
    setRun({ total, done: total, failed })
    if (failed.length > 0) notify.error(`${total - failed.length} ta yuborildi, ${failed.length} ta xato`)
    else notify.success(`${total} ta hisobot yuborildi`)
  }

  return (
    <Dialog open onOpenChange={() => !isSending && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Eski hisobotlarni yuborish</DialogTitle>
        </DialogHeader>
        {run ? <RunProgress {...run} /> : <DayChoice branchId={branchId} chosen={chosen} onChange={setChosen} />}
        <DialogFooter>
          {run ? (
            <Button disabled={isSending} onClick={onClose}>
              {isSending ? 'Yuborilmoqda…' : 'Yopish'}
            </Button>
          ) : (
            <Button disabled={chosen.length === 0} onClick={() => setIsAsking(true)}>
              Tanlanganlarni yuborish
            </Button>
          )}
        </DialogFooter>
        <AlertDialog
          open={isAsking}
          onOpenChange={setIsAsking}
          title="Tasdiqlang"
          description={`${chosen.length} ta hisobot yuboriladi, davom etasizmi?`}
          confirmLabel="Ha, yuborish"
          onConfirm={send}
        />
      </DialogContent>
    </Dialog>
  )
}

type DayChoiceProps = { branchId: string; chosen: readonly DayKey[]; onChange: (days: readonly DayKey[]) => void }

function DayChoice({ branchId, chosen, onChange }: DayChoiceProps) {
  const today = useToday()
  const salesDays = useQuery(salesDaysQuery(branchId, today))

  function toggle(day: DayKey) {
    if (chosen.includes(day)) onChange(chosen.filter((other) => other !== day))
    else if (chosen.length < RESEND_MAX_DAYS) onChange([...chosen, day])
    else notify.error(`Ko‘pi bilan ${RESEND_MAX_DAYS} ta kun tanlanadi`)
  }

  return (
    <Loaded query={salesDays}>
      {(days) => {
        const chooseSince = (first: DayKey) => onChange(days.filter((day) => day >= first).slice(0, RESEND_MAX_DAYS))
        return (
          <>
            <div className="flex flex-wrap gap-2">
              <Chip onClick={() => chooseSince(addDays(today, -6))}>Oxirgi 7 kun</Chip>
              <Chip onClick={() => chooseSince(periodStart('month', today))}>Shu oy</Chip>
              <Chip onClick={() => onChange([])}>Tozalash</Chip>
            </div>
            <div className="grid max-h-[45dvh] grid-cols-2 gap-x-4 overflow-y-auto">
              {days.length === 0 && <p className="col-span-full py-6 text-center text-ink-3">Savdo yozuvi bor kun topilmadi</p>}
              {days.map((day) => (
                <Checkbox key={day} label={formatDateDmy(day)} checked={chosen.includes(day)} onChange={() => toggle(day)} />
              ))}
            </div>
            <p className="text-ink-2 text-sm">
              Tanlandi: {chosen.length} / {RESEND_MAX_DAYS}
            </p>
          </>
        )
      }}
    </Loaded>
  )
}

function RunProgress({ total, done, failed }: Run) {
  return (
    <div role="status" className="grid gap-2">
      <ProgressBar percent={(100 * done) / total} label={`${done}/${total} yuborildi`} />
      {failed && <p className="text-success">Muvaffaqiyatli: {total - failed.length} ta</p>}
      {failed && failed.length > 0 && <p className="text-destructive">Xato: {failed.map(formatDateDmy).join(', ')}</p>}
    </div>
  )
}
