import { Hash } from 'lucide-react'
import { useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { notify } from '#/core/ui/toast'
import { formatBonus } from '../bonusFigures'
import { readSerial } from '../campaigns/readSerial'
import { LostBonus, ReasonField, ReturnButtons, ReturnHeader } from './ReturnParts'
import { returnUnit } from './returnUnits'

type ReturnBySerialDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  campaignId: string
  medicineName?: string
  bonusPerUnit?: number
  onDone?: () => void
}

/** Takes back one unit by its number, whoever of the branch has sold it. */
export function ReturnBySerialDialog({ open, onOpenChange, campaignId, medicineName, bonusPerUnit, onDone }: ReturnBySerialDialogProps) {
  const { user } = useAuth()
  const { save, isSaving } = useSaveOnce(returnUnit, {
    name: 'unit_return',
    open,
    about: (entry) => `${entry.campaignId} ${entry.serialNo}`,
    beside: ['reason'],
  })

  async function submit(typed: string, reason: string) {
    const serialNo = readSerial(typed)
    if (!serialNo) return notify.error("Motiv raqami noto'g'ri")
    const result = await save({ campaignId, serialNo, reason, userId: user?.id ?? '' })
    if (!result) return
    if (!result.ok) return notify.error(result.error)
    hapticSuccess()
    notify.success(`№${serialNo} qaytarildi · -${formatBonus(result.bonus)} so'm bonus`)
    onDone?.()
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <ReturnHeader title="Motivni qaytarish" detail={medicineName} />
        <UnitReturnForm bonus={bonusPerUnit} isSaving={isSaving} onCancel={() => onOpenChange(false)} onSubmit={submit} />
      </DialogContent>
    </Dialog>
  )
}

type UnitReturnFormProps = {
  bonus: number | undefined
  isSaving: boolean
  onCancel: () => void
  onSubmit: (serial: string, reason: string) => void
}

/** Empty at every opening. */
function UnitReturnForm({ bonus, isSaving, onCancel, onSubmit }: UnitReturnFormProps) {
  const [serial, setSerial] = useState('')
  const [reason, setReason] = useState('')
  return (
    <>
      <Field label="Motiv raqami">
        <Input
          data-autofocus
          data-hint-fixed
          enterKeyHint="done"
          inputMode="numeric"
          autoComplete="off"
          placeholder="Masalan: 52"
          start={<Hash aria-hidden />}
          value={serial}
          readOnly={isSaving}
          onChange={(event) => setSerial(event.target.value)}
          onKeyDown={(event) => {
            if (event.key !== 'Enter') return
            event.preventDefault()
            if (!isSaving) onSubmit(serial, reason)
          }}
          className="h-14 font-bold text-xl"
        />
      </Field>
      <ReasonField label="Qaytarish sababi (ixtiyoriy)" value={reason} disabled={isSaving} onChange={setReason} />
      {Boolean(bonus) && <LostBonus bonus={bonus ?? 0} />}
      <p className="text-ink-3 text-sm">
        Tizim tekshiradi: raqam ushbu motivga tegishlimi, sotilganmi, sizning filialingizga tegishlimi va oldin qaytarilmaganmi. Tarixda
        avvalgi sotuv o'chirilmaydi.
      </p>
      <ReturnButtons isSaving={isSaving} isEmpty={!serial} onCancel={onCancel} onSubmit={() => onSubmit(serial, reason)} />
    </>
  )
}
