import { formatCompactSum, formatUz } from '#/core/numberFormat'

export type FigureParts = { digits: string; unit?: string; short?: string }

/** What a figure shows: all digits, their unit, and the short form when there is one. */
export function figureParts(value: number | string | undefined, unit?: string, isHidden = false): FigureParts {
  if (value === undefined) return { digits: '...' }
  if (isHidden) return { digits: '••• •••' }
  if (typeof value === 'number') return { digits: formatUz(value), unit, short: shorten(value) }
  const [, digits = value, ownUnit] = /^(.+?)\s*(so['‘`]m)$/s.exec(value) ?? []
  return { digits, unit: ownUnit, short: shorten(Number(digits.replace(/\s/g, '').replace(',', '.'))) }
}

function shorten(amount: number): string | undefined {
  const short = formatCompactSum(amount)
  return Number.isFinite(amount) && short !== formatUz(amount) ? short : undefined
}
