import { useState } from 'react'

export const RENDER_LIMIT_STEP = 200

/**
 * The first rows of a long list, so that an old phone does not draw thousands at once. Another `resetKey` (the chosen
 * filter, the number of rows) starts again from the first step.
 */
export function useRenderLimit<Item>(list: readonly Item[], step = RENDER_LIMIT_STEP, resetKey?: string | number | boolean | null) {
  const [limit, setLimit] = useState({ rows: step, step, resetKey })
  const isCurrent = limit.step === step && limit.resetKey === resetKey
  if (!isCurrent) setLimit({ rows: step, step, resetKey })
  const rows = isCurrent ? limit.rows : step
  return {
    visible: list.slice(0, rows),
    remaining: Math.max(0, list.length - rows),
    showMore: () => setLimit({ rows: rows + step, step, resetKey }),
  }
}
