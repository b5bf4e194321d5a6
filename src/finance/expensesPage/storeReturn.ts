import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { notify } from '#/core/ui/toast'
import { createCustomerReturn, type NewCustomerReturn } from '#/sales/customerReturns'
import { sendSaleFirst } from '#/sales/sendSaleFirst'

export async function storeReturn(entry: NewCustomerReturn, id: string): Promise<{ ok: boolean }> {
  try {
    await sendSaleFirst(entry.branch_id)
    const stored = await withTimeout(createCustomerReturn({ ...entry, id }))
    notify.success(`Qaytarib olingan tovar saqlandi. ${formatDateDmy(stored?.sana)} smenasiga yozildi.`)
    return { ok: true }
  } catch (error) {
    notify.error(toFriendlyError(error, "Saqlab bo'lmadi"))
    return { ok: false }
  }
}
