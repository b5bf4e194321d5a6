import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import type { EmployeeCredit, NewDebtPrefill } from './debtEntry'
import { NewDebtForm } from './NewDebtForm'
import { useRecordDebt } from './useRecordDebt'

type NewDebtDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  userId: string
  /** Of the user; who has none, or works for all, chooses one. */
  branchId: string
  canChooseBranch: boolean
  /** From the sheet of a client: his name and phone are fixed. */
  prefill?: NewDebtPrefill
  employee: EmployeeCredit
  onSaved: (debtId: string) => void
  onOpenClient: (branchId: string, key: string) => void
}

/** Medicines given on credit, or a debt from an older book. It may be closed while it saves. */
export function NewDebtDialog({ open, onOpenChange, ...props }: NewDebtDialogProps) {
  const { save, isSaving } = useRecordDebt({ ...props, open })
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Chiqim — qarz yozish</DialogTitle>
        </DialogHeader>
        <NewDebtForm {...props} isSaving={isSaving} onSave={save} onClose={() => onOpenChange(false)} />
      </DialogContent>
    </Dialog>
  )
}
