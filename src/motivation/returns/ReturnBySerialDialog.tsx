import { Hash, Undo2 } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { NO_CONNECTION } from '#/core/backend/errors'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Input } from '#/core/ui/form/Input'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { Textarea } from '#/core/ui/form/Textarea'
import { Notice } from '#/core/ui/Notice'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../bonusFigures'
import { readSerial } from '../campaigns/readSerial'
import { DialogFigures } from '../transfer/DialogFigures'
import { returnSoldUnits, returnUnit, type SaleReturn } from './returnUnits'

export type ReturnedSale = {
  id: string
  quantity: number
  bonus_amount: number
  /** Units that came back before. */
  already_returned?: number
  medicine_name?: string
}

type ReturnBySaleDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  sale: ReturnedSale | undefined
  onDone?: () => void
}

/** Takes back some units of one sale. What was typed stays for the next opening until a return has succeeded. */
export function ReturnBySaleDialog({ open, onOpenChange, sale, onDone }: ReturnBySaleDialogProps) {
  const shown = useLastShown(sale)
  const [quantity, setQuantity] = useState('')
  const [reason, setReason] = useState('')
  const { save, isSaving } = useSaveOnce(returnSoldUnits, {
    name: 'unit_returns',
    open,
    about: (entry) => entry.saleId,
    beside: ['reason'],
  })
  const openSale = useRef<string>(undefined)
  useEffect(() => {
    openSale.current = open ? sale?.id : undefined
  }, [open, sale])

  /** Answers whether the return may have arrived although its answer got lost. */
  async function submit(entry: SaleReturn, bonus: number): Promise<boolean> {
    const result = await save(entry)
    if (!result) return true
    if (!result.ok) {
      notify.error(result.error)
      return result.error === NO_CONNECTION
    }
    hapticSuccess()
    if (result.earlier) tellEarlier(`${result.stored.quantity} dona`, result.earlier)
    else notify.success(`Qaytarildi: -${formatBonus(bonus)} so'm bonus`)
    onDone?.()
    // The dialog can be closed while the return is on its way, and be open for another sale by now.
    if (openSale.current && openSale.current !== entry.saleId) return false
    setQuantity('')
    setReason('')
    onOpenChange(false)
    return false
  }

  return (
    <Dialog open={open && sale !== undefined} onOpenChange={onOpenChange}>
      <DialogContent>
        {shown && (
          <SaleReturnForm
            key={shown.id}
            sale={shown}
            quantity={quantity}
            onQuantityChange={setQuantity}
            reason={reason}
            onReasonChange={setReason}
            isSaving={isSaving}
            onCancel={() => onOpenChange(false)}
            onSubmit={submit}
          />
        )}
      </DialogContent>
    </Dialog>
  )
}

type SaleReturnFormProps = {
  sale: ReturnedSale
  quantity: string
  onQuantityChange: (quantity: string) => void
  reason: string
  onReasonChange: (reason: string) => void
  isSaving: boolean
  onCancel: () => void
  onSubmit: (entry: SaleReturn, bonus: number) => Promise<boolean>
}

function SaleReturnForm({ sale, quantity, onQuantityChange, reason, onReasonChange, isSaving, onCancel, onSubmit }: SaleReturnFormProps) {
  const { already_returned: returned = 0 } = sale
  const returnable = sale.quantity - returned
  const typed = toAmount(quantity)
  const bonus = sale.quantity > 0 ? typed * (sale.bonus_amount / sale.quantity) : 0
  // Then the sale may count it already, and only the backend can tell that the next attempt is the same return.
  const [mayHaveArrived, setMayHaveArrived] = useState(false)

  async function submit() {
    if (typed <= 0) return notify.error('Miqdorni kiriting', { isQuiet: true })
    if (typed > returnable && !mayHaveArrived) return notify.error(`Faqat ${returnable} dona qaytarish mumkin`, { isQuiet: true })
    setMayHaveArrived(await onSubmit({ saleId: sale.id, quantity: typed, reason }, bonus))
  }

  return (
    <>
      <ReturnHeader title="Qaytarib keldi" medicineName={sale.medicine_name} />
      <DialogFigures
        figures={[
          { label: 'Sotilgan', value: `${formatBonus(sale.quantity)} dona` },
          { label: 'Qaytarish mumkin', value: `${formatBonus(returnable)} dona`, className: 'text-warning' },
        ]}
      />
      <Field label="Qaytarilgan miqdor">
        <MoneyInput
          data-autofocus
          placeholder="0"
          value={quantity}
          disabled={isSaving}
          onChange={onQuantityChange}
          className="h-14 font-bold text-xl"
        />
      </Field>
      <ReasonField label="Sabab (ixtiyoriy)" value={reason} disabled={isSaving} onChange={onReasonChange} />
      {bonus > 0 && <LostBonus bonus={bonus} />}
      <ReturnButtons isSaving={isSaving} onCancel={onCancel} onSubmit={submit} />
    </>
  )
}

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
        <ReturnHeader title="Motivni qaytarish" medicineName={medicineName} />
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

function ReturnHeader({ title, medicineName }: { title: string; medicineName: string | undefined }) {
  return (
    <DialogHeader>
      <DialogTitle>
        <Undo2 aria-hidden className="mr-2 inline size-5 -translate-y-0.5 text-warning" />
        {title}
      </DialogTitle>
      {medicineName && <DialogDescription>{medicineName}</DialogDescription>}
    </DialogHeader>
  )
}

type ReasonFieldProps = { label: ReactNode; value: string; disabled: boolean; onChange: (value: string) => void }

function ReasonField({ label, value, disabled, onChange }: ReasonFieldProps) {
  return (
    <Field label={label}>
      <Textarea
        rows={2}
        placeholder="Mijoz qaytarib berdi..."
        value={value}
        disabled={disabled}
        onChange={(event) => onChange(event.target.value)}
      />
    </Field>
  )
}

function LostBonus({ bonus }: { bonus: number }) {
  return (
    <Notice
      tone="warning"
      className="py-2.5"
      title={
        <span className="flex flex-wrap justify-between gap-x-3">
          <span className="font-normal">Bonusdan ayriladi</span>
          <span className="amount ml-auto">-{formatBonus(bonus)} so'm</span>
        </span>
      }
    />
  )
}

type ReturnButtonsProps = { isSaving: boolean; isEmpty?: boolean; onCancel: () => void; onSubmit: () => void }

function ReturnButtons({ isSaving, isEmpty, onCancel, onSubmit }: ReturnButtonsProps) {
  return (
    <DialogFooter>
      <Button variant="outline" disabled={isSaving} onClick={onCancel}>
        Bekor
      </Button>
      <Button busy={isSaving} disabled={isEmpty} onClick={onSubmit}>
        Qaytarish
      </Button>
    </DialogFooter>
  )
}
