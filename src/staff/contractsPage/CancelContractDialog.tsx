import { useSaveOnce } from '#/core/query/useSaveOnce'
import { notify, toast } from '#/core/ui/toast'
import { OptionalReasonDialog } from '../OptionalReasonDialog'
import type { ContractDialogProps } from './contractDialog'
import { cancelContract } from './contractWrites'

export function CancelContractDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  const { save, isSaving } = useSaveOnce(cancelContract, { name: 'contract_cancel', about: ({ id }) => id })

  async function confirmCancelContract(reason: string) {
    const result = await save({ id: contract.id, reason })
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    notify.success('Bekor qilindi', { description: 'Hodimga xabar yuborildi va yangi shartnoma yaratildi.' })
    onOpenChange(false)
  }

  return (
    <OptionalReasonDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Shartnomani bekor qilish"
      placeholder="Hodimga ko'rinadigan sabab..."
      cancelLabel="Yopish"
      confirmLabel="Bekor qilish"
      destructive
      busy={isSaving}
      onConfirm={(reason) => void confirmCancelContract(reason)}
    >
      "{contract.employee_name}" shartnomasi bekor qilinadi va hodimga yangi shartnoma yuboriladi.
    </OptionalReasonDialog>
  )
}
