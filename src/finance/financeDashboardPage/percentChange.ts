/**
 * With one decimal, of the absolute value before, so that a loss that becomes a profit is a rise. Without a value before there is
 * none.
 */
export const percentChange = (current: number, previous: number): number | undefined =>
  previous === 0 ? undefined : Math.round(((current - previous) / Math.abs(previous)) * 1000) / 10
