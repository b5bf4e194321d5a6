import { useState } from 'react'
import { formatDateDmy } from '#/core/days'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { checkProduct, type InventoryItem, type ProductForm, saveInventoryEdit, softDeleteInventoryItem } from './inventory'
import { ProductFields } from './ProductFields'

export type ProductCorrection = { kind: 'edit' | 'delete'; item: InventoryItem }

/** The director changes a product or takes it off the list, and says why. */
export function CorrectProductDialog({ correction, onClose }: { correction?: ProductCorrection; onClose: () => void }) {
  const shown = useLastShown(correction)
  const { save, isSaving } = useSaveOnce(({ item, form, reason }: { item: InventoryItem; form?: ProductForm; reason: string }) =>
    form ? saveInventoryEdit(item, form, reason) : softDeleteInventoryItem(item, reason),
  )

  async function submit(reason: string, form?: ProductForm) {
    const saved = correction && (await save({ item: correction.item, form, reason }))
    if (!saved) return
    if (!saved.ok) return notify.error(saved.error)
    notify.success(form ? 'Mahsulot yangilandi' : "Mahsulot o'chirildi")
    onClose()
  }

  const parts = { isSaving, onCancel: onClose, onSubmit: submit }
  return (
    <Dialog open={correction !== undefined} onOpenChange={() => !isSaving && onClose()}>
      <DialogContent>
        {shown?.kind === 'edit' && <EditForm item={shown.item} {...parts} />}
        {shown?.kind === 'delete' && <DeleteForm item={shown.item} {...parts} />}
      </DialogContent>
    </Dialog>
  )
}

type FormProps = {
  item: InventoryItem
  isSaving: boolean
  onCancel: () => void
  onSubmit: (reason: string, form?: ProductForm) => void
}

function EditForm({ item, isSaving, onCancel, onSubmit }: FormProps) {
  const [form, setForm] = useState({ name: item.product_name, quantity: String(item.quantity), price: String(item.price) })
  const [reason, setReason] = useState('')

  function submit() {
    const mistake = checkProduct(form) || (reason.trim() ? '' : "O'zgartirish sababi kiritilishi shart")
    if (mistake) notify.error(mistake)
    else onSubmit(reason, form)
  }

  return (
    <>
      <DialogHeader>
        <DialogTitle>Mahsulotni tahrirlash</DialogTitle>
        <DialogDescription>Qiymatlarni o'zgartiring va sababni kiriting</DialogDescription>
      </DialogHeader>
      <ProductFields value={form} onChange={setForm} />
      <Field label="O'zgartirish sababi" required>
        <Textarea placeholder="Masalan: Miqdor xato kiritilgan edi..." value={reason} onChange={(event) => setReason(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button busy={isSaving} onClick={submit}>
          Saqlash
        </Button>
      </DialogFooter>
    </>
  )
}

function DeleteForm({ item, isSaving, onCancel, onSubmit }: FormProps) {
  const [reason, setReason] = useState('')
  return (
    <>
      <DialogHeader>
        <DialogTitle>Mahsulotni o'chirish</DialogTitle>
        <DialogDescription>
          "{item.product_name}" o'chiriladi (tiklanishi mumkin).
          <b className="block">
            {formatUz(item.quantity)} × {fmtSom(item.price)} · {formatDateDmy(item.created_at)}
          </b>
        </DialogDescription>
      </DialogHeader>
      <Field label="O'chirish sababi" required>
        <Textarea placeholder="Sabab kiriting..." value={reason} onChange={(event) => setReason(event.target.value)} />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onCancel}>
          Bekor
        </Button>
        <Button variant="destructive" busy={isSaving} disabled={!reason.trim()} onClick={() => onSubmit(reason)}>
          O'chirish
        </Button>
      </DialogFooter>
    </>
  )
}
