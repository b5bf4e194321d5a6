import type { UseQueryResult } from '@tanstack/react-query'
import { Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { hapticSuccess } from '#/core/haptics'
import { useDecidesFor } from '#/core/session/useDecidesFor'
import { EntryRow } from '#/core/ui/EntryRow'
import { ReasonDialog } from '#/core/ui/ReasonDialog'
import { Records } from '#/core/ui/Records'
import { notify } from '#/core/ui/toast'
import { useLastShown } from '#/core/ui/useLastShown'
import { formatBonus } from '../../bonusFigures'
import type { MotivationPayout } from '../../campaign'
import { useSellers } from '../../campaigns/useSellers'
import { EditPayoutDialog } from './EditPayoutDialog'
import { PayoutMethodBadge } from './PayoutMethodBadge'
import { cancelPayout } from './payBonus'

type PayoutHistoryProps = { payouts: UseQueryResult<MotivationPayout[]>; onChanged: () => void }

/** What was paid, to correct or to take back. */
export function PayoutHistory({ payouts, onChanged }: PayoutHistoryProps) {
  const sellerOf = useSellers()
  const decidesFor = useDecidesFor()
  const [edited, setEdited] = useState<MotivationPayout>()
  const [cancelled, setCancelled] = useState<MotivationPayout>()
  const shown = useLastShown(cancelled)

  async function cancel(reason: string) {
    if (!cancelled) return
    const result = await cancelPayout(cancelled.id, reason)
    if (!result.ok) return notify.error(result.error)
    hapticSuccess()
    notify.success("To'lov bekor qilindi, balans qaytarildi")
    setCancelled(undefined)
    onChanged()
  }

  return (
    <>
      <Records
        title="To'lov tarixi"
        query={payouts}
        empty="To'lovlar yo'q"
        first={10}
        name={({ employee_id, sana }) => `${sellerOf(employee_id).name} ${sana}`}
        card={(payout) => (
          <EntryRow
            name={sellerOf(payout.employee_id).name}
            amount={<span className="text-success">+{formatBonus(payout.amount)}</span>}
            detail={`${payout.sana}${payout.note ? ` · ${payout.note}` : ''}`}
            badge={<PayoutMethodBadge method={payout.payout_method} />}
          />
        )}
        actions={(payout) => {
          if (!decidesFor(payout.employee_id)) return []
          const cancelling = { label: "O'chirish", icon: Trash2, destructive: true, onClick: () => setCancelled(payout) }
          if (payout.payout_method === 'debt') return [cancelling]
          return [{ label: 'Tahrirlash', icon: Pencil, onClick: () => setEdited(payout) }, cancelling]
        }}
      />
      <EditPayoutDialog payout={edited} onClose={() => setEdited(undefined)} onSaved={onChanged} />
      <ReasonDialog
        open={cancelled !== undefined}
        onOpenChange={() => setCancelled(undefined)}
        title="To'lovni bekor qilish"
        description="Bu amal to'lovni bekor qiladi va bonus balansiga qaytaradi."
        warning={shown && `${sellerOf(shown.employee_id).name} · ${formatBonus(shown.amount)} so'm · ${shown.sana}`}
        confirmLabel="Bekor qilish"
        destructive
        onConfirm={cancel}
      />
    </>
  )
}
