import { useQuery } from '@tanstack/react-query'
import { useId, useState } from 'react'
import { NO_CONNECTION } from '#/core/backend/errors'
import { formatDateDmy } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { sumMoney, toAmount } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Label } from '#/core/ui/form/Label'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { PickerList } from '#/core/ui/form/PickerList'
import { Textarea } from '#/core/ui/form/Textarea'
import { Segmented } from '#/core/ui/Segmented'
import { Spinner } from '#/core/ui/Spinner'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError } from '#/core/ui/toast'
import { resolutionLimit, type ShortageResolution, validateShortageResolution } from '../shortages'
import { activeStaffQuery, type ListedShortage, type Viewer } from './problemQueries'
import { submitResolution } from './settleShortage'
import { ACTION_LABELS, SOURCE_LABELS } from './words'

type ShortageActionDialogProps = {
  viewer: Viewer
  day: ListedShortage
  action: ShortageResolution['_action']
  onSettled: () => void
  onClose: () => void
}

type Source = NonNullable<ShortageResolution['_source']>
const SOURCES = (Object.keys(SOURCE_LABELS) as Source[]).map((value) => ({ value, label: SOURCE_LABELS[value] }))

/** Says how a short day is settled. A director's word counts at once, a manager's waits for him. */
export function ShortageActionDialog({ viewer, day: currentDay, action, onSettled, onClose }: ShortageActionDialogProps) {
  const isFill = action === 'fill'
  // An attempt without an answer may have settled the day. It can be sent again as it was, and then turns out to be stored.
  const [dayOfLostAttempt, setDayOfLostAttempt] = useState<ListedShortage>()
  const day = dayOfLostAttempt ?? currentDay
  const limit = resolutionLimit(action, day)
  const [amountText, setAmountText] = useState(String(limit))
  const [source, setSource] = useState<Source>('direktor')
  const [employeeId, setEmployeeId] = useState('')
  const [note, setNote] = useState('')
  const refresh = useInvalidateDashboards()
  const { save, isSaving } = useSaveOnce((entry: ShortageResolution, id) => submitResolution(entry, viewer.userId, id), {
    name: `shortage_${day.branch_id}_${day.sana}`,
    about: null,
    beside: ['_izoh'],
  })
  const isDebt = isFill && source === 'xodim_qarzi'
  const staff = useQuery({ ...activeStaffQuery(viewer.userId, day.branch_id), enabled: isDebt })

  const amount = toAmount(amountText)
  const isAboveLimit = amount > limit

  async function submit() {
    const resolution: ShortageResolution = {
      _branch_id: day.branch_id,
      _sana: day.sana,
      _action: action,
      _amount: amount,
      _source: isFill ? source : null,
      _employee_id: isDebt ? employeeId || null : null,
      _izoh: note.trim() || null,
    }
    const mistake = validateShortageResolution(resolution, day, staff.data?.map(({ value }) => value) ?? [])
    if (mistake) return showError(mistake)
    const result = await save(resolution)
    if (!result) return
    // Also after a failure: it may have arrived, or somebody else was faster.
    void refresh()
    if (!result.ok) {
      setDayOfLostAttempt(result.error === NO_CONNECTION ? day : undefined)
      return showError(result.error)
    }
    hapticSuccess()
    if (result.earlier) tellEarlier(fmtSom(result.stands), result.earlier)
    else notify.success(viewer.isDirector ? 'Tasdiqlandi' : 'Direktor tasdig‘iga yuborildi')
    onSettled()
    onClose()
  }

  return (
    <Dialog open onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{ACTION_LABELS[action]}</DialogTitle>
          <DialogDescription>
            {day.branch_nom} · {formatDateDmy(day.sana)}
          </DialogDescription>
        </DialogHeader>
        <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
          <Field
            label="Summa"
            hint={<span className={isAboveLimit ? 'font-medium text-destructive' : undefined}>Maksimum: {fmtSom(limit)}</span>}
          >
            <MoneyInput value={amountText} onChange={setAmountText} className="h-14 font-bold text-xl" />
          </Field>
          {isFill && (
            <div className="grid gap-2">
              <p className="label">Manba</p>
              <Segmented label="Manba" value={source} onChange={setSource} options={SOURCES} className="*:flex-auto" />
            </div>
          )}
          {isDebt && <EmployeeChoice staff={staff} value={employeeId} onChange={setEmployeeId} />}
          <Field label={`Izoh ${isFill ? '(ixtiyoriy)' : '(majburiy)'}`}>
            <Textarea rows={2} value={note} onChange={(event) => setNote(event.target.value)} />
          </Field>
          {isFill && <p className="rounded-field bg-sunken px-3.5 py-2.5 text-ink-2 text-sm">{describeEffect(isDebt, amount, day)}</p>}
        </fieldset>
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={onClose}>
            Orqaga
          </Button>
          <Button disabled={amount <= 0 || isAboveLimit} busy={isSaving} onClick={submit}>
            Yuborish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}

function describeEffect(isDebt: boolean, amount: number, { kun_qoldigi }: ListedShortage): string {
  if (isDebt) return `Tasdiqlansa: kassa o‘zgarmaydi, xodimga ${fmtSom(amount)} qarz yoziladi`
  const after = sumMoney([kun_qoldigi, amount])
  return `Tasdiqlansa: kassa qoldig‘i ${fmtSom(kun_qoldigi)} → ${fmtSom(after)}, qoldiqdan −${fmtSom(amount)}`
}

type EmployeeChoiceProps = {
  staff: { data?: readonly { value: string; label: string }[]; isError: boolean }
  value: string
  onChange: (userId: string) => void
}

function EmployeeChoice({ staff: { data, isError }, value, onChange }: EmployeeChoiceProps) {
  const searchId = useId()
  return (
    <div className="grid gap-2">
      <p className="label">Xodim (majburiy)</p>
      {data?.length ? (
        <>
          <Label htmlFor={searchId} className="sr-only">
            Xodimni qidirish
          </Label>
          <PickerList
            id={searchId}
            values={[value]}
            onToggle={onChange}
            options={data}
            searchPlaceholder="Xodimni qidiring"
            className="max-h-48 rounded-field border"
          />
        </>
      ) : (
        <p className="text-ink-3">{data ? 'Faol xodim yo‘q' : isError ? 'Xodimlar yuklanmadi' : <Spinner label="Yuklanmoqda…" />}</p>
      )}
    </div>
  )
}
