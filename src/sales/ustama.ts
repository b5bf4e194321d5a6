import { toAmount } from '#/core/money'

/** The markup on goods, in percent, where none is known. */
export const DEFAULT_USTAMA = 20
const MAX_USTAMA = 300

export const isUstama = (percent: number) => percent >= 0 && percent <= MAX_USTAMA

/** The markup that somebody typed, with two decimals at most; null for what is none. */
export function parseUstama(value: unknown): number | null {
  const text = String(value ?? '')
    .trim()
    .replace(',', '.')
  const percent = Number(text)
  return text && isUstama(percent) ? Math.round(percent * 100) / 100 : null
}

/** The selling price in whole so'm. */
export function priceWithUstama(cost: number, ustama = DEFAULT_USTAMA): number {
  return Math.round(cost * (1 + ustama / 100))
}

/** The share of the turnover that is gross profit: a markup of 20 % leaves a sixth. */
export function ustamaMarginRate(ustama = DEFAULT_USTAMA): number {
  return ustama / (100 + ustama)
}

export function ustamaProfit(turnover: number, ustama = DEFAULT_USTAMA, expense = 0) {
  const rate = ustamaMarginRate(ustama)
  const gross = Math.round(toAmount(turnover) * rate)
  return { rate, gross, net: gross - Math.round(toAmount(expense)) }
}
