import { NO_CONNECTION } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { isOnline } from '#/core/offline/online'
import { isSaleWaiting } from '#/core/offline/shiftOrder'
import { sendAllNow } from '#/core/offline/syncTriggers'

const SALE_FIRST = 'Kunlik savdo hali telefondan yuborilmagan. Birozdan keyin qayta urinib ko‘ring'
/** A device that takes longer to look is as good as one that keeps nothing. */
const DEVICE_LIMIT_MS = 2000

/**
 * Before a record that is never kept on the device and that the backend books into the open shift of the branch. A sale that waits on the
 * device closes its shift before, or the record would be paid out of that shift's till. Fails while the sale cannot be sent.
 */
export async function sendSaleFirst(branchId: string): Promise<void> {
  const isWaiting = () => withTimeout(isSaleWaiting(branchId), DEVICE_LIMIT_MS).catch(() => false)
  if (!(await isWaiting())) return
  await withTimeout(sendAllNow()).catch(() => undefined)
  if (await isWaiting()) throw new Error(isOnline() ? SALE_FIRST : NO_CONNECTION)
}
