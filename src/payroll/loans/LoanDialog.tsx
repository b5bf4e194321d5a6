import { useRef } from 'react'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, toast } from '#/core/ui/toast'
import { type Employee, giveLoan, type LoanEntry, type OpenLoans } from './giveLoan'
import { LoanForm } from './LoanForm'

type LoanDialogProps = {
  open: boolean
  /** Only the people of this branch can be chosen. */
  branchFilter: string | null
  /** Who is chosen at opening. */
  initialUserId: string | null
  onClose: () => void
  /** The loan is stored: the caller closes the dialog. */
  onSuccess: () => void
}

/** Lends an employee money out of a branch's second cash, or the director's own. */
export function LoanDialog({ open, branchFilter, initialUserId, onClose, onSuccess }: LoanDialogProps) {
  const { user, profile } = useAuth()
  const lender = { id: user?.id, role: profile?.role, branchId: profile?.branch_id ?? null }
  const borrower = useRef<{ employee?: Employee; openLoans: OpenLoans }>({ openLoans: [] })

  const { save, isSaving } = useSaveOnce(
    (entry: LoanEntry, id, isRepeated) => giveLoan(entry, { ...borrower.current, lender }, { id, isRepeated }),
    { name: 'loan_new', open, about: null, beside: ['reason'] },
  )

  async function give(entry: LoanEntry, employee: Employee | undefined, openLoans: OpenLoans, onStored: () => void) {
    borrower.current = { employee, openLoans }
    const given = await save(entry)
    if (!given) return
    if (!given.ok) return toast({ title: 'Xato', description: given.error, destructive: true })
    if (given.earlier) tellEarlier(given.loan, given.earlier)
    else notify.success('Muvaffaqiyat', { description: given.message })
    onStored()
    onSuccess()
  }

  return (
    <Dialog open={open} onOpenChange={(next) => !next && !isSaving && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Xodimga qarz berish</DialogTitle>
        </DialogHeader>
        <LoanForm
          branchFilter={branchFilter}
          initialUserId={initialUserId}
          lender={lender}
          isSaving={isSaving}
          onGive={give}
          onClose={onClose}
        />
      </DialogContent>
    </Dialog>
  )
}
