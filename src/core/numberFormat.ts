import { toAmount } from './money'

/**
 * The Uzbek way to write a number: groups of three with a space that does not break, up to three decimals after a comma. Without `Intl`, which
 * knows no Uzbek format and whose first use costs a slow phone some 150 ms.
 */
export function formatUz(value: number): string {
  const [whole = '', decimals] = String(Math.round(value * 1000) / 1000).split('.')
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, '\u00a0')
  return decimals ? `${grouped},${decimals}` : grouped
}

/** Whole so'm with the unit: "1 234 568 so'm". What is missing counts 0. */
export function fmtSom(amount?: number | string | null): string {
  return `${formatUz(Math.round(toAmount(amount)))} so'm`
}

/** A sum within a line of text, up to its unit. No sum is longer, and a colleague's endless digits would keep the phone busy. */
export const SUM_IN_TEXT = /\d[\d., \u00a0]{0,30}(?=so['‘’ʻ`]m)/gi

/** A text whose sums never break over two lines. */
export const keepSums = (text: string): string => text.replace(SUM_IN_TEXT, (sum) => sum.replaceAll(' ', '\u00a0'))

/** With its sign, which even an amount that rounds to nothing keeps. */
export function fmtSignedSom(amount: number): string {
  const sign = amount < 0 ? '-' : amount > 0 ? '+' : ''
  return sign + fmtSom(Math.abs(amount))
}

/** Whole so'm with plain spaces, as texts that leave the application and receipts have them. */
export function formatSpaced(amount?: number | string | null): string {
  return formatUz(Math.round(toAmount(amount))).replaceAll('\u00a0', ' ')
}

/** The digits of a value with at most one decimal point: "1,234,567 so'm" gives "1234567". */
export function toRawNumber(value?: string | number | null): string {
  const [whole = '', ...decimals] = String(value ?? '')
    .replace(/[^\d.]/g, '')
    .split('.')
  return decimals.length ? `${whole}.${decimals.join('')}` : whole
}

/** The text in a money field: commas between the thousands, the decimals exactly as typed. */
export function formatMoneyInput(value?: string | number | null): string {
  const raw = toRawNumber(value)
  // A decimal point that is typed first waits for its decimals.
  if (!/\d/.test(raw)) return raw && '0.'
  const [whole, decimals] = raw.split('.')
  const grouped = (whole || '0').replace(/\B(?=(\d{3})+$)/g, ',')
  return decimals === undefined ? grouped : `${grouped}.${decimals}`
}

/** A short figure for cards: "1,3 mln", "250 ming", "99 999". */
export function formatCompactSum(value: number | string): string {
  const number = typeof value === 'number' ? value : Number(toRawNumber(value))
  if (!Number.isFinite(number) || number === 0) return '0'
  const sign = number < 0 ? '-' : ''
  return sign + compact(Math.abs(number))
}

type ShortAmountOptions = {
  /** "46K" in place of "45.6K". */
  wholeThousands?: boolean
  /** "1500.0M" in place of "1.5B". */
  withoutBillions?: boolean
}

/** A figure for the axis of a chart or a narrow tile: "1.5M". */
export function formatShortAmount(value: number, { wholeThousands, withoutBillions }: ShortAmountOptions = {}): string {
  const amount = toAmount(value)
  const size = Math.abs(amount)
  if (size >= 1_000_000_000 && !withoutBillions) return `${(amount / 1_000_000_000).toFixed(1)}B`
  if (size >= 1_000_000) return `${(amount / 1_000_000).toFixed(1)}M`
  if (size >= 1000) return `${(amount / 1000).toFixed(wholeThousands ? 0 : 1)}K`
  return String(Math.round(amount) + 0)
}

function compact(amount: number): string {
  if (amount >= 1_000_000_000) return `${formatUz(shorten(amount, 1_000_000_000))} mlrd`
  if (amount >= 1_000_000) return `${formatUz(shorten(amount, 1_000_000))} mln`
  if (amount >= 100_000) return `${formatUz(Math.round(amount / 1000))} ming`
  return formatUz(amount)
}

/** One decimal below ten, none from ten on. `Math.round` takes a tie upwards, which `toFixed` does not. */
function shorten(amount: number, unit: number): number {
  return amount < 10 * unit ? Math.round(amount / (unit / 10)) / 10 : Math.round(amount / unit)
}
