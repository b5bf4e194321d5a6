import { Gift } from 'lucide-react'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { Dialog, DialogContent, DialogHeader, DialogTitle } from '#/core/ui/Dialog'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify, showError } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { BonusForm } from './BonusForm'
import { type BonusEmployee, type BonusEntry, giveBonus } from './giveBonus'

type BonusDialogProps = {
  open: boolean
  onOpenChange: (open: boolean) => void
  employee: BonusEmployee | null | undefined
  /** The bonus is stored: the caller reads its figures again. */
  onSuccess: () => void
}

/** Gives an employee money outside his salary. */
export function BonusDialog({ open, onOpenChange, employee, onSuccess }: BonusDialogProps) {
  const { user } = useAuth()
  const shown = useLastShown(employee)
  const { save, isSaving } = useSaveOnce(
    async (entry: BonusEntry, id, isRepeated) => {
      if (!shown) return { ok: false as const, error: 'Foydalanuvchi topilmadi' }
      return giveBonus(entry, shown, user?.id, { id, isRepeated })
    },
    { name: `bonus_${shown?.user_id}`, about: null, beside: ['note'], open },
  )

  async function give(entry: BonusEntry, onStored: () => void) {
    const given = await save(entry)
    if (!given || !shown) return
    if (!given.ok) return showError(given.error)
    if (given.earlier) tellEarlier(`${shown.ism}, ${formatUz(given.amount)} so'm`, given.earlier)
    else notify.success(`Bonus tasdiqlandi ✅ — ${shown.ism} ga ${formatUz(given.amount)} so'm`)
    onStored()
    onOpenChange(false)
    onSuccess()
  }

  return (
    <Dialog open={open && shown !== undefined} onOpenChange={(next) => !isSaving && onOpenChange(next)}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>
            <Gift aria-hidden className="mr-2 inline size-5.5 -translate-y-0.5 text-primary" />
            Bonus berish — {shown?.ism}
          </DialogTitle>
        </DialogHeader>
        {shown && <BonusForm key={shown.user_id} employee={shown} isSaving={isSaving} onGive={give} />}
      </DialogContent>
    </Dialog>
  )
}
