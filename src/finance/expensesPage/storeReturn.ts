import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, refuseDeleted } from '#/core/backend/storeOnce'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { tellEarlier } from '#/core/ui/tellEarlier'
import { notify } from '#/core/ui/toast'
import { createCustomerReturn, type NewCustomerReturn, parseReturnAmount } from '#/sales/customerReturns'
import { sendSaleFirst } from '#/sales/sendSaleFirst'

export async function storeReturn(entry: NewCustomerReturn, id: string): Promise<{ ok: boolean }> {
  try {
    await sendSaleFirst(entry.branch_id)
    const stored = await withTimeout(createCustomerReturn({ ...entry, id }))
    if (stored?.earlier) {
      const { is_deleted, ...earlier } = stored.earlier
      refuseDeleted({ is_deleted }, id)
      const typed = { summa: parseReturnAmount(entry.summa), employee_id: entry.employee_id, izoh: entry.izoh?.trim() }
      tellEarlier(fmtSom(earlier.summa), compareWith(typed, earlier))
    } else notify.success(`Qaytarib olingan tovar saqlandi. ${formatDateDmy(stored?.sana)} smenasiga yozildi.`)
    return { ok: true }
  } catch (error) {
    notify.error(toFriendlyError(error, "Saqlab bo'lmadi"))
    return { ok: false }
  }
}
