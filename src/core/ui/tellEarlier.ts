import type { Earlier } from '#/core/backend/storeOnce'
import { notify } from './toast'

/** It has to be read and understood, like an error. */
const DURATION_MS = 7000

/** An earlier attempt had arrived: the user learns what stands, and that nothing was added to it. */
export function tellEarlier(stored: string, earlier: Earlier): void {
  const description = earlier === 'changed' ? "Keyingi o'zgartirishlar yozilmadi" : 'Ikkinchi marta yozilmadi'
  notify.warning(`Avval yuborilgan yozuv saqlangan: ${stored}`, { description, duration: DURATION_MS })
}
