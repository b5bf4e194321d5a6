import { useState } from 'react'

export const RENDER_LIMIT_STEP = 200

/**
 * The first rows of a long list, so that an old phone does not draw thousands at once. Another `resetKey` (the chosen
 * filter, the number of rows) starts again from the first step. `atLeast` reaches a row that somebody is led to; what it has
 * brought into sight stays.
 */
export function useRenderLimit<Item>(
  list: readonly Item[],
  step = RENDER_LIMIT_STEP,
  resetKey?: string | number | boolean | null,
  atLeast = 0,
) {
  const [limit, setLimit] = useState({ rows: step, step, resetKey })
  const isCurrent = limit.step === step && limit.resetKey === resetKey
  const rows = Math.max(isCurrent ? limit.rows : step, atLeast)
  if (!isCurrent || rows !== limit.rows) setLimit({ rows, step, resetKey })
  return {
    visible: list.slice(0, rows),
    remaining: Math.max(0, list.length - rows),
    showMore: () => setLimit({ rows: rows + step, step, resetKey }),
  }
}
