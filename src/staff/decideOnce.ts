import { withTimeout } from '#/core/backend/requests'

type Rows = PromiseLike<{ data: readonly unknown[] }>

const SHORT_LOOK_MS = 3000

/**
 * Whether the decision stands; somebody else may have been faster. An answer can get lost, now or at an earlier try: `findOwn` looks whether
 * the user's decision has arrived all the same.
 */
export async function decideOnce(update: Rows, findOwn: () => Rows): Promise<boolean> {
  const isFound = async (rows: Rows, limitMs?: number) => (await withTimeout(rows, limitMs)).data.length > 0
  try {
    if (await isFound(update)) return true
  } catch (error) {
    if (await isFound(findOwn(), SHORT_LOOK_MS).catch(() => false)) return true
    throw error
  }
  return isFound(findOwn())
}
