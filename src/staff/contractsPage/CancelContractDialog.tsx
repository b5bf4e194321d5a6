import { useState } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogDescription, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { Field } from '#/core/ui/form/Field'
import { Textarea } from '#/core/ui/form/Textarea'
import { notify, toast } from '#/core/ui/toast'
import type { ContractDialogProps } from './contractDialog'
import { cancelContract } from './contractWrites'

export function CancelContractDialog({ open, onOpenChange, contract }: ContractDialogProps) {
  const { save, isSaving } = useSaveOnce(cancelContract)

  async function confirmCancelContract(reason: string) {
    const result = await save({ id: contract.id, reason })
    if (!result) return
    if (!result.ok) return toast({ title: 'Xato', description: result.error, destructive: true })
    notify.success('Bekor qilindi', { description: 'Hodimga xabar yuborildi va yangi shartnoma yaratildi.' })
    onOpenChange(false)
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Shartnomani bekor qilish</DialogTitle>
          <DialogDescription className="wrap-anywhere">
            "{contract.employee_name}" shartnomasi bekor qilinadi va hodimga yangi shartnoma yuboriladi.
          </DialogDescription>
        </DialogHeader>
        <Reason isSaving={isSaving} onClose={() => onOpenChange(false)} onConfirm={confirmCancelContract} />
      </DialogContent>
    </Dialog>
  )
}

type ReasonProps = { isSaving: boolean; onClose: () => void; onConfirm: (reason: string) => void }

function Reason({ isSaving, onClose, onConfirm }: ReasonProps) {
  const [reason, setReason] = useState('')
  return (
    <>
      <Field label="Sabab (ixtiyoriy)">
        <Textarea
          rows={3}
          placeholder="Hodimga ko'rinadigan sabab..."
          value={reason}
          disabled={isSaving}
          onChange={(event) => setReason(event.target.value)}
        />
      </Field>
      <DialogFooter>
        <Button variant="outline" disabled={isSaving} onClick={onClose}>
          Yopish
        </Button>
        <Button variant="destructive" busy={isSaving} onClick={() => onConfirm(reason)}>
          Bekor qilish
        </Button>
      </DialogFooter>
    </>
  )
}
