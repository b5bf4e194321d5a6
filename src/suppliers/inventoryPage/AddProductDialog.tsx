import { useState } from 'react'
import { fmtSom, formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { addInventoryItem, checkProduct, emptyProduct } from './inventory'
import { ProductFields } from './ProductFields'

type AddProductDialogProps = { open: boolean; onOpenChange: (open: boolean) => void }

/** What was typed stays for the next opening until it is saved. */
export function AddProductDialog({ open, onOpenChange }: AddProductDialogProps) {
  const { user, profile } = useAuth()
  const [form, setForm] = useState(emptyProduct)
  const { save, isSaving } = useSaveOnce(addInventoryItem, { name: 'product_new', about: null })

  async function submit() {
    const mistake = checkProduct(form)
    if (mistake) return notify.error(mistake)
    const saved = await save({ ...form, created_by: user?.id ?? null, branch_id: profile?.branch_id ?? null })
    if (!saved) return
    if (!saved.ok) return notify.error(saved.error)
    const { product, earlier } = saved.answer
    if (earlier) tellEarlier(`${product.product_name}, ${formatUz(product.quantity)} × ${fmtSom(product.price)}`, earlier)
    else notify.success("Mahsulot qo'shildi")
    setForm(emptyProduct)
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Yangi mahsulot qo'shish</DialogTitle>
          <DialogDescription>Tovar kirim ma'lumotlarini kiriting</DialogDescription>
        </DialogHeader>
        <ProductFields value={form} onChange={setForm} />
        <DialogFooter>
          <Button variant="outline" disabled={isSaving} onClick={() => onOpenChange(false)}>
            Bekor
          </Button>
          <Button busy={isSaving} onClick={submit}>
            Qo'shish
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
