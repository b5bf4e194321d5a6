import { useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { messageOf, withTimeout } from '#/core/backend/requests'
import { formatDateTime } from '#/core/days'
import { formatUz } from '#/core/numberFormat'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { AlertDialog } from '#/core/ui/AlertDialog'
import { notify, showError } from '#/core/ui/toast'
import { removeDebtFiles } from '../attachments/debtFiles'
import type { ClientDebt, paymentsWithout } from '../clientDebts'
import { isGone } from '../clientDebtsPage/isGone'
import { SalesWithDebts } from '../SalesWithDebts'
import { salesWithDebtsQuery } from '../salesWithDebtsQuery'

export type DebtEntryTarget = {
  /** A repayment or a debt. */
  kind: 'in' | 'out'
  rawId: string
  amount: number
  date: string
  clientName: string
  debt: ClientDebt | undefined
  /** What was paid of the debt, and where it goes. */
  payments: ReturnType<typeof paymentsWithout>
}

type DeleteDebtEntryDialogProps = {
  target: DebtEntryTarget | undefined
  onOpenChange: (open: boolean) => void
  onDeleted: (wasDebt: boolean) => void
}

/** The director takes back one debt or one repayment. Open while there is a target. */
export function DeleteDebtEntryDialog({ target, onOpenChange, onDeleted }: DeleteDebtEntryDialogProps) {
  const { save: remove, isSaving: isDeleting } = useSaveOnce(deleteEntry, { name: 'debt_delete', about: ({ rawId }) => rawId })
  const sales = useQuery(salesWithDebtsQuery(target?.kind === 'out' && target.debt ? [target.debt] : []))
  if (!target) return null
  const { kind, amount, date, clientName, payments } = target

  async function confirm(entry: DebtEntryTarget) {
    const result = await remove(entry)
    if (!result?.ok) return
    notify.success(entry.kind === 'in' ? "✅ Kirim o'chirildi" : "✅ Chiqim o'chirildi")
    onOpenChange(false)
    onDeleted(entry.kind === 'out')
  }

  return (
    <AlertDialog
      open
      onOpenChange={onOpenChange}
      title={kind === 'in' ? "Kirimni o'chirish" : "Chiqimni o'chirish"}
      description={
        <span className="mt-2 grid gap-1 rounded-field bg-destructive-soft p-3.5 text-destructive">
          <span className="font-semibold wrap-anywhere">
            {clientName} · {formatDateTime(date)}
          </span>
          <span>Summa: {formatUz(amount)} so'm</span>
          <span>
            {kind === 'in'
              ? "To'lov o'chiriladi, mijoz qarzi qayta tiklanadi va kassa yozuvi bekor qilinadi."
              : payments.moved === 0
                ? "Qarz yozuvi, uning to'lovlari va kassa yozuvlari bekor qilinadi."
                : `Qarz yozuvi bekor qilinadi. Unga to'langan ${formatUz(payments.moved)} so'm mijozning boshqa qarzlariga o'tadi.`}
          </span>
          {kind === 'in' && (
            <span>Uni boshqa mijoz to'lagan bo'lsa, bugun o'sha mijozga kiriting: topshirilgan pul qayta so'ralmaydi.</span>
          )}
          {payments.cancelled > 0 && (
            <span>
              Mijoz to'lagan {formatUz(payments.cancelled)} so'm ham bekor qilinadi. Avval shu mijozning to'g'ri qarzini kiritsangiz, bu pul
              unga o'tadi.
            </span>
          )}
          <span className="font-semibold">Bu amalni qaytarib bo'lmaydi.</span>
        </span>
      }
      confirmLabel="O'chirish"
      destructive
      busy={isDeleting}
      isReady={!sales.isEnabled || sales.data !== undefined}
      onConfirm={() => void confirm(target)}
    >
      <SalesWithDebts sales={sales} />
    </AlertDialog>
  )
}

async function deleteEntry({ kind, rawId }: DebtEntryTarget, _: string, isRepeated: boolean): Promise<{ ok: boolean }> {
  try {
    const call =
      kind === 'in'
        ? backendClient.rpc('delete_client_debt_payment', { _payment_id: rawId })
        : backendClient.rpc('delete_client_debt', { _debt_id: rawId })
    const { data } = await withTimeout(call.throwOnError())
    await removeDebtFiles(data)
    return { ok: true }
  } catch (error) {
    if (isRepeated && isGone(error)) return { ok: true }
    showError(messageOf(error).includes('PERMISSION_DENIED') ? "Bu yozuvni o'chirishga ruxsat yo'q" : toFriendlyError(error))
    return { ok: false }
  }
}
