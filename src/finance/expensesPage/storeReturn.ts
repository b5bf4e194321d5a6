import { NO_CONNECTION, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { formatDateDmy } from '#/core/days'
import { isOnline } from '#/core/offline/online'
import { isSaleWaiting } from '#/core/offline/syncEngine'
import { sendAllNow } from '#/core/offline/syncTriggers'
import { notify } from '#/core/ui/toast'
import { createCustomerReturn, type NewCustomerReturn } from '#/sales/customerReturns'

const SALE_FIRST = 'Kunlik savdo hali telefondan yuborilmagan. Birozdan keyin qayta urinib ko‘ring'
/** A device that takes longer to look is as good as one that keeps nothing. */
const DEVICE_LIMIT_MS = 2000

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

/** A sale that waits on the device closes its shift before this return, which would be paid out of that shift's till otherwise. */
async function sendSaleFirst(branchId: string): Promise<void> {
  const isWaiting = () => withTimeout(isSaleWaiting(branchId), DEVICE_LIMIT_MS).catch(() => false)
  if (!(await isWaiting())) return
  await withTimeout(sendAllNow()).catch(() => undefined)
  if (await isWaiting()) throw new Error(isOnline() ? SALE_FIRST : NO_CONNECTION)
}
