import { formatUz } from '#/core/numberFormat'

export type FigureParts = { digits: string; unit?: string; short?: string }

/** What a figure shows: all digits, their unit, and the short form when there is one. */
export function figureParts(value: number | string | undefined, unit?: string, isHidden = false): FigureParts {
  if (value === undefined) return { digits: '...' }
  if (isHidden) return { digits: '••• •••' }
  if (typeof value === 'number') return { digits: formatUz(value), unit, short: shorten(value) }
  const [, digits = value, ownUnit] = /^(.+?)\s*(so['‘`]m)$/s.exec(value) ?? []
  return { digits, unit: ownUnit, short: shorten(Number(digits.replace(/\s/g, '').replace(',', '.'))) }
}

const UNITS = [
  { size: 1e9, word: 'mlrd' },
  { size: 1e6, word: 'mln' },
]

/** Three digits or more, so that money in large letters is never off by more than half a per cent. Below a million all digits are as short. */
function shorten(amount: number): string | undefined {
  const unit = UNITS.find(({ size }) => Math.abs(amount) >= size)
  if (!unit) return undefined
  const steps = Math.abs(amount) < 10 * unit.size ? 100 : 10
  return `${formatUz(Math.round((amount / unit.size) * steps) / steps)} ${unit.word}`
}
