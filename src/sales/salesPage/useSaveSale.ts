import { useQueryClient } from '@tanstack/react-query'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { hapticSuccess } from '#/core/haptics'
import { refreshHeads } from '#/core/query/queryKeys'
import { useSaveOnce } from '#/core/query/useSaveOnce'
import { useAuth } from '#/core/session/useAuth'
import { notify, showError } from '#/core/ui/toast'
import { uuid } from '#/core/uuid'
import { createCustomerReturn, type NewCustomerReturn, parseReturnAmount, useInvalidateCustomerReturns } from '../customerReturns'
import { createSale, DAY_TAKEN, isSaleStored, type NewSale, saleBranchScope } from '../record/salesService'
import { type SaleForm, toSaleValues } from './saleForm'

/** `onSaved` comes as soon as the sale is safe, on the backend or on the device. */
export function useSaveSale(onSaved: (sale: { branchId: string; offline: boolean }) => void) {
  const { user, profile } = useAuth()
  const client = useQueryClient()
  const refreshSecondCash = useInvalidateCustomerReturns()
  const { save: storeSale, isSaving } = useSaveOnce((sale: NewSale, id) => createSale({ ...sale, id }))

  async function save({ amounts, branchId, customerReturn }: SaleForm, day: string) {
    if (!user) return showError('Foydalanuvchi topilmadi.')
    const { branch_id } = saleBranchScope(profile?.role, profile?.branch_id, branchId)
    if (!branch_id) return showError('Filial tanlanmagan.')
    if (!day) return showError('Sana tanlanmagan.')

    const sale = { user_id: user.id, branch_id, sana: day, values: toSaleValues(amounts) }
    const result = await storeSale(sale).catch(showFailure)
    if (!result) return
    if (!result.ok) return showError(result.error ? toFriendlyError({ message: result.error }) : "Saqlab bo'lmadi")
    if (result.duplicate) return showError(DAY_TAKEN)
    const offline = result.offline === true
    if (offline) {
      hapticSuccess()
      notify.info('Offline saqlandi — internet qaytganda sinxronlanadi')
    }
    onSaved({ branchId: branch_id, offline })
    void refreshHeads(client, 'sales')

    // Only now: the return belongs to the shift that this sale has closed.
    const { summa, izoh, employee_id } = customerReturn
    if (parseReturnAmount(summa) > 0) {
      const entry = { id: uuid(), branch_id, sana: day, summa, izoh, employee_id: employee_id || user.id, created_by: user.id }
      await saveReturn(entry, { id: result.id, offline })
    }
    void refreshSecondCash()
  }

  /** The money has left the till, so a failed return stays on the screen until it is written or given up. */
  async function saveReturn(entry: NewCustomerReturn, sale: { id: string; offline: boolean }) {
    try {
      // A sale that was kept on the device may have arrived by now and closed its shift, to which the return belongs.
      const sale_id = !sale.offline || (await isSaleStored(sale.id)) ? sale.id : null
      const stored = await withTimeout(createCustomerReturn({ ...entry, sale_id }))
      if (stored) notify.success(`Qaytarib olingan tovar ${formatDateDmy(stored.sana)} smenasiga yozildi.`)
    } catch (error) {
      const reason = error instanceof Error && error.message ? toFriendlyError(error) : 'xato'
      const tryAgain = async () => {
        await saveReturn(entry, sale)
        void refreshSecondCash()
      }
      showError(`Savdo saqlandi, lekin qaytarish yozilmadi: ${reason}`, {
        duration: Number.POSITIVE_INFINITY,
        action: { label: 'Qayta urinish', onClick: () => void tryAgain() },
      })
    }
  }

  return { save, isSaving }
}

function showFailure(error: Error): undefined {
  const isTimeout = error.message === 'TIMEOUT'
  showError(isTimeout ? "Server javob bermayapti. Qayta urinib ko'ring." : "Xatolik yuz berdi. Qayta urinib ko'ring.")
}
