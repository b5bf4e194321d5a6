import type { Earlier } from '#/core/backend/storeOnce'
import { notify } from './toast'

/** Whoever has put the phone aside has to find it. */
const DURATION_MS = 30_000

/** What became of an entry when an earlier attempt had arrived. It may also have been meant as another record, and must not get lost. */
export const describeEarlier = (earlier: Earlier): string =>
  `${earlier === 'changed' ? "Keyingi o'zgartirishlar" : 'Ikkinchi marta'} yozilmadi. Bu yangi yozuv bo'lsa, uni yana bir marta kiriting.`

/** An earlier attempt had arrived: the user learns what stands, and that nothing was added to it. */
export function tellEarlier(stored: string, earlier: Earlier): void {
  notify.warning(`Avval yuborilgan yozuv saqlangan: ${stored}`, {
    description: describeEarlier(earlier),
    duration: DURATION_MS,
    // With a button it comes back after newer messages.
    action: { label: 'Tushunarli', onClick() {} },
  })
}
