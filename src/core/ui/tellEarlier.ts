import type { Earlier } from '#/core/backend/storeOnce'
import { notifyUntilRead } from './toast'

/**
 * An earlier attempt had arrived: the user learns what stands, and that nothing was added to it. He may also have meant another record, which
 * must not get lost.
 */
export function tellEarlier(stored: string, earlier: Earlier): void {
  const rest = earlier === 'changed' ? "Keyingi o'zgartirishlar" : 'Ikkinchi marta'
  const description = `${rest} yozilmadi. Yangi yozuv bo'lsa, yana bir marta kiriting`
  notifyUntilRead('warning', `Avval yuborilgan yozuv saqlangan: ${stored}`, description) // the form has emptied as on success
}
