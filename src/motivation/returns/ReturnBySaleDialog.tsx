import { useEffect, useRef, useState } from 'react'
import { NO_CONNECTION } from '#/core/backend/errors'
import { hapticSuccess } from '#/core/haptics'
import { toAmount } from '#/core/money'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Dialog, DialogContent } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { MoneyInput } from '#/core/ui/form/MoneyInput'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../bonusFigures'
import { DialogFigures } from '../transfer/DialogFigures'
import { LostBonus, ReasonField, ReturnButtons, ReturnHeader } from './ReturnParts'
import { returnSoldUnits, type SaleReturn } from './returnUnits'

export type ReturnedSale = {
  id: string
  quantity: number
  bonus_amount: number
  /** Units that came back before. */
  already_returned?: number
  medicine_name?: string
  /** Whose bonus it takes, where the sales of many stand together. */
  seller?: string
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
      <ReturnHeader title="Qaytarib keldi" detail={[sale.seller, sale.medicine_name].filter(Boolean).join(' · ')} />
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
