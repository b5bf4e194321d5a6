import { TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { type DayKey, parseYmd } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { sumMoney, toAmount } from '#/core/money'
import { formatSpaced } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { isDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'
import { AmountRow } from '#/core/ui/Amount'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { DayPicker } from '#/core/ui/form/DayPicker'
import { Field } from '#/core/ui/form/Field'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Notice } from '#/core/ui/Notice'
import { Segmented } from '#/core/ui/Segmented'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, toast } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { SmenaWarningBanner } from '#/sales/SmenaWarningBanner'
import { SourceBranchSelect } from '#/sales/SourceBranchSelect'
import { parseSourceBranch } from '#/sales/sourceBranch'
import { TillWarning } from '#/sales/TillWarning'
import { useSmenaSanaPreview } from '#/sales/useSmenaSanaPreview'
import { SpacedAmount } from '../../SpacedAmount'
import { cycleLabel, type RatedCycle, type SalaryBoardRow, unpaidIn } from '../../salaryBoard'
import { CycleFigures } from '../CycleFigures'
import { DayChoice, listUnpaidWork } from './DayChoice'
import { openingAmount, priceOfDays, suggestDeduction } from './payRules'
import { paySalary } from './paySalary'
import { handedOut, type SalaryEntry, type StoredPart } from './storeSalary'

export type PayTarget = {
  row: SalaryBoardRow
  cycle: RatedCycle
  /** That of the board. */
  today: DayKey
  /** He goes, and gets what he has earned until today. */
  leaves?: boolean
}

type PaySalaryDialogProps = PayTarget & {
  open: boolean
  /** Half done: what was entered has to be sent again as it was. */
  onClose: (isHalfDone: boolean) => void
}

/** Pays one cycle of one employee, by amount or by days. */
export function PaySalaryDialog({ row, cycle, today, leaves, open, onClose }: PaySalaryDialogProps) {
  const { emp, loan } = row
  const { st } = cycle
  const { user, profile } = useAuth()
  const calendarDay = useToday()
  const [isByDays, setIsByDays] = useState(false)
  const [days, setDays] = useState(() => listUnpaidWork(cycle))
  const [amountText, setAmountText] = useState(() => (leaves ? String(unpaidIn(cycle, today) || '') : openingAmount(st)))
  const [deductionText, setDeductionText] = useState('')
  const [chosenDay, setChosenDay] = useState<DayKey | ''>('')
  const [source, setSource] = useState(emp.branch_id ?? '')
  const [stored, setStored] = useState<StoredPart>('nothing')

  const amount = toAmount(amountText)
  const canWithhold = loan > 0 && amount > 0
  const deduction = canWithhold ? toAmount(deductionText) : 0
  const suggestion = suggestDeduction(amount, loan)
  const excess = sumMoney([st.paid, amount, -st.due])
  const day = chosenDay || calendarDay
  const earlier = row.owed.findLast(({ start }) => start < cycle.start)
  const smena = useSmenaSanaPreview(parseSourceBranch(source).branchId ?? emp.branch_id, day, open && stored === 'nothing')

  const { save, isSaving } = useSaveOnce(
    (entry: SalaryEntry, id, isRepeated) => paySalary(entry, { emp, cycle, payerId: user?.id }, { id, isRepeated }),
    { name: `salary_${emp.user_id}_${cycle.start}`, about: 'itself' },
  )

  function chooseDays(next: DayKey[]) {
    setDays(next)
    setAmountText(String(priceOfDays(st.dayRate, next.length) || ''))
  }
  function chooseMode(mode: 'amount' | 'days') {
    setIsByDays(mode === 'days')
    if (mode === 'days') chooseDays(days)
  }

  async function pay() {
    const result = await save({ amount, deduction, days: isByDays ? days.toSorted() : null, day: chosenDay || null, source })
    if (!result) return
    if (!result.ok) {
      setStored(result.stored)
      return toast({ title: 'Xato', description: result.error, destructive: true })
    }
    hapticSuccess()
    const paid = `${emp.ism} — ${formatSpaced(amount)} so'm`
    if (result.stoodBefore) tellEarlier(paid, 'same')
    else notify.success("To'landi", { description: paid })
    onClose(false)
  }
  const leave = () => onClose(stored === 'part')

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !isSaving && leave()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Oylik to'lash — {emp.ism}</DialogTitle>
          <DialogDescription>{cycleLabel(cycle)}</DialogDescription>
        </DialogHeader>
        <CycleFigures
          figures={[
            { label: 'Baza', value: toAmount(cycle.base) },
            { label: "To'langan", value: st.paid, className: 'text-success' },
            { label: 'Qoldi', value: st.remaining, className: st.remaining > 0 ? 'text-destructive' : undefined },
          ]}
        />
        {earlier && stored === 'nothing' && (
          <Notice tone="warning" icon={TriangleAlert} title={`Avvalgi davr to'lanmagan: ${cycleLabel(earlier)}`}>
            Bu to'lov u uchun emas, {cycleLabel(cycle)} uchun yoziladi.
          </Notice>
        )}
        {stored === 'part' && (
          <Notice tone="warning" icon={TriangleAlert} title="To'lovning bir qismi yozilgan bo'lishi mumkin">
            "To'lash"ni yana bosing: faqat yetishmagani yoziladi, ikki marta to'lanmaydi.
          </Notice>
        )}
        {stored === 'wages' && (
          <Notice tone="warning" icon={TriangleAlert} title="Oylik to'landi, lekin qarzdan ushlab qolinmadi">
            Uni direktor "To'lovlar tarixi"da tuzatadi.
          </Notice>
        )}
        {/* What may have arrived must be sent again as it was. */}
        <fieldset disabled={isSaving || stored !== 'nothing'} className="grid min-w-0 grid-cols-1 gap-4 disabled:pointer-events-none">
          <Segmented
            label="To'lash usuli"
            value={isByDays ? 'days' : 'amount'}
            onChange={chooseMode}
            options={[
              { value: 'amount', label: 'Summa bilan' },
              { value: 'days', label: "Kunlar bo'yicha" },
            ]}
          />
          {isByDays && <DayChoice cycle={cycle} today={today} chosen={days} onChange={chooseDays} />}
          <Field
            label="Summa (so'm) *"
            hint={
              st.due > 0 &&
              excess > 0 && (
                <span className="text-warning">
                  Bazadan ortiq: +<SpacedAmount value={excess} unit="so'm" />
                </span>
              )
            }
          >
            <MoneyInput value={amountText} onChange={setAmountText} placeholder="Summani kiriting" className="h-14 font-bold text-xl" />
          </Field>
          {stored === 'nothing' && <TillWarning branchId={parseSourceBranch(source).branchId} amount={handedOut({ amount, deduction })} />}
          <Field label="To'lov sanasi *">
            <DayPicker value={day} onChange={setChosenDay} last={parseYmd(calendarDay)} />
          </Field>
          <SourceBranchSelect
            label="Qaysi kassadan"
            required
            value={source}
            onChange={setSource}
            lockedBranchId={isDirector(profile?.role) ? null : profile?.branch_id}
          />
          {canWithhold && (
            <div className="grid gap-1">
              <Field
                label={
                  <>
                    Qarzdan ushlab qolish (qarz: <SpacedAmount value={loan} />)
                  </>
                }
              >
                <MoneyInput value={deductionText} onChange={setDeductionText} placeholder="0" />
              </Field>
              {suggestion > 0 && deduction === 0 && (
                <Button variant="link" size="small" className="justify-self-start" onClick={() => setDeductionText(String(suggestion))}>
                  Tavsiya: 10% = <SpacedAmount value={suggestion} unit="so'm" />
                </Button>
              )}
            </div>
          )}
        </fieldset>
        {amount > 0 && (
          <dl className="card">
            <AmountRow label="Oylik (xarajat):" value={amount} unit="so'm" />
            {deduction > 0 && <AmountRow label="Qarzdan ushlab qolish:" value={deduction} sign="−" unit="so'm" />}
            <AmountRow label="Qo'lga beriladi:" value={handedOut({ amount, deduction })} unit="so'm" total />
          </dl>
        )}
        {stored === 'nothing' && <FormAttentionMessage />}
        {stored === 'nothing' && <SmenaWarningBanner date={day} previewDate={smena.data} failed={smena.isError} />}
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={leave}>
            Bekor qilish
          </Button>
          <Button busy={isSaving} disabled={amount <= 0} onClick={pay}>
            To'lash
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
