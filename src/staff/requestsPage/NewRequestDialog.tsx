import { useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Select } from '#/core/ui/form/Select'
import { Textarea } from '#/core/ui/form/Textarea'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { REQUEST_TYPES, type RequestType } from '../employeeRequests'
import { type ChosenDays, DayRangeField } from './DayRangeField'
import { fileRequest } from './fileRequest'

const TYPES = (Object.keys(REQUEST_TYPES) as RequestType[]).map((value) => {
  const { label, icon } = REQUEST_TYPES[value]
  return { value, label, icon }
})

type NewRequestDialogProps = { open: boolean; onOpenChange: (open: boolean) => void; onSaved: () => Promise<unknown> }

export function NewRequestDialog({ open, onOpenChange, onSaved }: NewRequestDialogProps) {
  // The next request is often of the same type; all else is forgotten with the dialog.
  const [type, setType] = useState<RequestType>('money')
  const { save, isSaving } = useSaveOnce(fileRequest, { name: 'request_new', about: null, beside: ['note'], open })
  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <RequestForm
          type={type}
          onTypeChange={setType}
          isSaving={isSaving}
          save={save}
          onSaved={() => {
            onOpenChange(false)
            void onSaved()
          }}
        />
      </DialogContent>
    </Dialog>
  )
}

type RequestFormProps = {
  type: RequestType
  onTypeChange: (type: RequestType) => void
  isSaving: boolean
  save: (...entry: [Parameters<typeof fileRequest>[0]]) => Promise<Awaited<ReturnType<typeof fileRequest>> | undefined>
  onSaved: () => void
}

function RequestForm({ type, onTypeChange, isSaving, save, onSaved }: RequestFormProps) {
  const { user } = useAuth()
  const [title, setTitle] = useState('')
  const [amount, setAmount] = useState('')
  const [days, setDays] = useState<ChosenDays>()
  const [note, setNote] = useState('')
  const [isChecked, setIsChecked] = useState(false)
  const hasOwnName = type === 'vacation' || type === 'leave'

  async function submit() {
    if (!user) return notify.error('❌ Foydalanuvchi topilmadi')
    setIsChecked(true)
    if (!days) return notify.error('❌ Sanani tanlang')
    const result = await save({ userId: user.id, type, title, note, amount, from: days.from, to: days.to ?? days.from })
    if (!result) return
    if (!result.ok) return notify.error(`❌ ${result.error}`)
    if (result.earlier) tellEarlier(result.title, result.earlier)
    else notify.success('✅ So‘rov yuborildi')
    onSaved()
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Yangi so'rov yuborish</DialogTitle>
      </DialogHeader>
      <Field label="So'rov turi">
        <Select
          value={type}
          options={TYPES}
          disabled={isSaving}
          onChange={(next) => {
            onTypeChange(next)
            setDays(undefined)
          }}
        />
      </Field>
      {type === 'money' && (
        <Field label="Miqdor">
          <MoneyInput
            placeholder="Miqdor (so'm)"
            value={amount}
            onChange={setAmount}
            disabled={isSaving}
            className="h-14 font-bold text-xl"
          />
        </Field>
      )}
      <Field label="Kunlar" error={isChecked && !days && 'Sanani tanlang'}>
        <DayRangeField value={days} onChange={setDays} />
      </Field>
      <Field label="Sarlavha">
        <Input
          placeholder={hasOwnName ? 'Sarlavha (ixtiyoriy)' : 'Sarlavha *'}
          value={title}
          disabled={isSaving}
          onChange={(event) => setTitle(event.target.value)}
        />
      </Field>
      <Field label="Izoh">
        <Textarea
          rows={3}
          placeholder="Izoh (ixtiyoriy)"
          value={note}
          disabled={isSaving}
          onChange={(event) => setNote(event.target.value)}
        />
      </Field>
      <DialogFooter>
        <Button busy={isSaving} onClick={() => void submit()}>
          {isSaving ? 'Yuborilmoqda...' : 'Yuborish'}
        </Button>
      </DialogFooter>
    </>
  )
}
