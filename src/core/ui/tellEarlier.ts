import type { Earlier } from '#/core/backend/storeOnce'
import { notify } from './toast'

/** Longer than an error: it has to be read, understood and perhaps acted upon. */
const DURATION_MS = 12_000

/**
 * An earlier attempt had arrived: the user learns what stands, and that nothing was added to it. He may also have meant another record, which
 * must not get lost.
 */
export function tellEarlier(stored: string, earlier: Earlier): void {
  const rest = earlier === 'changed' ? "Keyingi o'zgartirishlar" : 'Ikkinchi marta'
  notify.warning(`Avval yuborilgan yozuv saqlangan: ${stored}`, {
    description: `${rest} yozilmadi. Yangi yozuv bo'lsa, yana bir marta kiriting`,
    duration: DURATION_MS,
  })
}
