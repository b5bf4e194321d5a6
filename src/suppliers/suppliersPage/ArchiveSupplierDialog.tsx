import { fmtSom } from '#/core/numberFormat'
import type { Read } from '#/core/query/joinReads'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { Notice } from '#/core/ui/Notice'
import type { Supplier } from '../ledger/supplierWrites'
import { type SupplierTxTotalRow, supplierBalance } from '../supplierDebt'

type ArchiveSupplierDialogProps = {
  supplier: Supplier
  sums: Read<readonly SupplierTxTotalRow[]>
  onClose: () => void
  onConfirm: () => void
}

export function ArchiveSupplierDialog({ supplier, sums, onClose, onConfirm }: ArchiveSupplierDialogProps) {
  const debt = sums.data && supplierBalance(supplier, sums.data).debt
  return (
    <AlertDialog
      open
      onOpenChange={onClose}
      title="Distribyutorni o'chirishni tasdiqlang"
      description={`"${supplier.nom}" distribyutorni o'chirmoqchimisiz?`}
      confirmLabel="O'chirish"
      destructive
      onConfirm={onConfirm}
    >
      {(debt === undefined || debt > 0) && (
        <Notice tone="warning" title={debt ? `Unga qarzingiz bor: ${fmtSom(debt)}` : "Unga qarzingiz bo'lishi mumkin: u hali o'qilmadi"}>
          Distribyutor "Arxiv"dan qaytarilmaguncha qarzni to'lab bo'lmaydi.
        </Notice>
      )}
    </AlertDialog>
  )
}
