import { formatDateDmy } from '#/core/days'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify, toast } from '#/core/ui/toast'
import type { ContractDialogProps } from './contractDialog'
import { CONTRACT_STATUS_LABELS } from './contracts'
import { deleteContract } from './contractWrites'

export function DeleteContractDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  const { save, isSaving } = useSaveOnce(deleteContract, { name: 'contract_delete', about: ({ id }) => id })

  async function remove() {
    const result = await save(contract)
    if (!result) return
    if (result.ok) notify.success("O'chirildi")
    else toast({ title: 'Xato', description: result.error, destructive: true })
    onOpenChange(false)
  }

  return (
    <AlertDialog
      open={open}
      onOpenChange={onOpenChange}
      title="Shartnomani o'chirish"
      description={
        <span className="wrap-anywhere">
          "{contract.employee_name}" shartnomasi o'chirilsinmi?
          <b className="block">
            {CONTRACT_STATUS_LABELS[contract.status].label} · {formatDateDmy(contract.created_at)}
          </b>
        </span>
      }
      confirmLabel="O'chirish"
      destructive
      busy={isSaving}
      onConfirm={remove}
    />
  )
}
