import { TriangleAlert } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '#/core/ui/Button'
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { FormAttentionMessage } from '#/core/ui/form/FormAttentionMessage'
import { Notice } from '#/core/ui/Notice'
import { PaidMeanwhile } from '#/sales/PaidMeanwhile'
import type { DoctorBonusCommitment, DoctorBonusPayment } from '../doctorProfilePage/profileQuery'
import type { EntryState } from './useEntry'

type EntryDialogProps = { open: boolean; title: string; state: EntryState; className?: string; children: ReactNode }

/** The frame of every form here. What stands inside begins anew at each opening. */
export function EntryDialog({ open, title, state, className, children }: EntryDialogProps) {
  return (
    <Dialog open={open} onOpenChange={(next) => !next && state.leave()}>
      <DialogContent className={className}>
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
        </DialogHeader>
        {children}
      </DialogContent>
    </Dialog>
  )
}

/** What may have arrived must be sent again as it was. */
export function EntryFields({ state, children }: { state: EntryState; children: ReactNode }) {
  return (
    <fieldset
      disabled={state.isSaving || state.retry !== undefined}
      className="grid min-w-0 grid-cols-1 gap-4 disabled:pointer-events-none"
    >
      {children}
    </fieldset>
  )
}

type EntryFooterProps = {
  state: EntryState
  label: string
  busyLabel: string
  disabled?: boolean
  /** Without the request to check what was typed. */
  isPlain?: boolean
  onSave: () => void
  /** Where money is paid: all that the doctor got, as it stands now. */
  payments?: readonly DoctorBonusPayment[]
  /** Where money is promised: all that the doctor was promised, as it stands now. */
  promises?: readonly DoctorBonusCommitment[]
}

export function EntryFooter({ state, label, busyLabel, disabled, isPlain, onSave, payments, promises }: EntryFooterProps) {
  const isPaying = state.isSaving || state.retry !== undefined
  return (
    <>
      {state.retry ? (
        <Notice tone="warning" icon={TriangleAlert} title="Yozuvning bir qismi saqlangan bo'lishi mumkin">
          "{label}"ni yana bosing: faqat yetishmagani yoziladi, ikki marta yozilmaydi.
        </Notice>
      ) : (
        !isPlain && <FormAttentionMessage />
      )}
      <DialogFooter>
        <Button variant="outline" disabled={state.isSaving} onClick={state.leave}>
          Bekor qilish
        </Button>
        <Button disabled={state.isSaving || (disabled && !state.retry)} onClick={state.retry ?? onSave}>
          {state.isSaving ? busyLabel : label}
        </Button>
        {payments && <PaidMeanwhile payments={payments} isPaying={isPaying} />}
        {promises && <PaidMeanwhile payments={promises} verb="tayinlandi" isPaying={isPaying} />}
      </DialogFooter>
    </>
  )
}
