import { useQueryClient } from '@tanstack/react-query'
import { formatDateDmy } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { notify, showError } from '#/core/ui/toast'
import { useToday } from '#/core/useToday'
import { waitingSalesQuery } from '../cash/waitingSales'
import { useInvalidateCustomerReturns } from '../customerReturns'
import {
  createSale,
  DAY_TAKEN,
  describeCorrected,
  type NewSale,
  type OnKept,
  type SaleResult,
  saleBranchScope,
} from '../record/salesService'
import { normalizeSaleValues } from '../saleFields'
import { type SaleForm, toSaleValues } from './saleForm'
import { daySaleQuery } from './saleQueries'

type SaveSteps = {
  onKept: OnKept
  /** The backend has the sale, or it waits on the device. */
  onSaved: (sale: { branchId: string; offline: boolean }) => void
}

export function useSaveSale({ onKept, onSaved }: SaveSteps) {
  const { user, profile } = useAuth()
  const today = useToday()
  const client = useQueryClient()
  const refreshSecondCash = useInvalidateCustomerReturns()
  const refreshWaiting = () => client.invalidateQueries({ queryKey: waitingSalesQuery.queryKey })

  const { save: storeSale, isSaving } = useSaveOnce(
    async (sale: NewSale, id): Promise<SaleResult> => {
      const result = await createSale({ ...sale, id }, () => {
        void refreshWaiting()
        return onKept()
      })
      // The entry stays in the form, and keeps its id.
      return result.ok && result.duplicate ? { ok: false, error: DAY_TAKEN } : result
    },
    { name: 'sale_new', about: 'itself' },
  )

  async function save({ amounts, branchId, customerReturn }: SaleForm, day: string) {
    if (!user) return showError('Foydalanuvchi topilmadi.')
    const { branch_id, locked } = saleBranchScope(profile?.role, profile?.branch_id, branchId)
    if (!branch_id) return showError('Filial tanlanmagan.')
    if (!day) return showError('Sana tanlanmagan.')

    const returned = { ...customerReturn, employee_id: customerReturn.employee_id || user.id }
    const sale = { user_id: user.id, branch_id, sana: day, values: toSaleValues(amounts), customerReturn: returned }
    const result = await storeSale(sale).catch(showFailure)
    if (!result?.ok || result.offline) await refreshWaiting()
    if (!result) return
    if (!result.ok) {
      // Somebody else may have closed the day meanwhile: then the page says so.
      void refreshHeads(client, 'sales')
      return showRefusal(result.error, !locked)
    }

    const { offline = false, returnedOn, corrected } = result
    // The page turns to today again.
    const description = describeCorrected(corrected) ?? (day === today ? undefined : `${formatDateDmy(day)} sanasiga yozildi.`)
    if (offline) {
      hapticSuccess()
      notify.info('Offline saqlandi — internet qaytganda sinxronlanadi', { description })
    } else if (description) notify.success('Savdo saqlandi', { description })
    if (!offline) client.setQueryData(daySaleQuery(branch_id, day).queryKey, normalizeSaleValues(sale.values))
    if (returnedOn) notify.success(`Qaytarib olingan tovar ${formatDateDmy(returnedOn)} smenasiga yozildi.`)
    onSaved({ branchId: branch_id, offline })
    // Until the ledger knows the sale, the till counts the waiting one.
    if (!offline) await refreshSecondCash()
    void refreshHeads(client, 'sales')
  }

  return { save, isSaving }
}

/** Only the director can correct a stored sale. */
function showRefusal(error: string, isForDirector: boolean) {
  if (error.startsWith(DAY_TAKEN) && !isForDirector) return notify.error(error, { description: 'Direktorga ayting' })
  showError(error || "Saqlab bo'lmadi: internet yo'q, qurilmaga ham yozib bo'lmadi. Qayta urinib ko'ring")
}

function showFailure(error: Error): undefined {
  const isTimeout = error.message === 'TIMEOUT'
  showError(isTimeout ? "Server javob bermayapti. Qayta urinib ko'ring." : "Xatolik yuz berdi. Qayta urinib ko'ring.")
}
