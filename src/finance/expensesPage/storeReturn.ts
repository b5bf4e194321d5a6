import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, refuseDeleted } from '#/core/backend/storeOnce'
import { formatDateDmy } from '#/core/days'
import { fmtSom } from '#/core/numberFormat'
import { readBranchName } from '#/core/query/referenceData'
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
      const typed = { ...entry, summa: parseReturnAmount(entry.summa), izoh: entry.izoh?.trim() }
      const stands = [fmtSom(earlier.summa), await readBranchName(earlier.branch_id)]
      tellEarlier(stands.filter(Boolean).join(', '), compareWith(typed, earlier))
    } else notify.success(`Qaytarib olingan tovar saqlandi. ${formatDateDmy(stored?.sana)} smenasiga yozildi.`)
    return { ok: true }
  } catch (error) {
    notify.error(toFriendlyError(error, "Saqlab bo'lmadi"))
    return { ok: false }
  }
}
