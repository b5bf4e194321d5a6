import { formatShortAmount } from '#/core/numberFormat'

/** "12.3M", "46K", "950" */
export const compactAmount = (value: number): string => formatShortAmount(value, { wholeThousands: true, withoutBillions: true })

/** In comparisons only gains are shortened: a loss shows all its digits. */
export const compactSigned = (value: number): string => (value < 0 ? String(value) : compactAmount(value))
