import { toRawNumber } from '#/core/numberFormat'

/**
 * The raw number in a copied text, whoever wrote it: "1 250 000 so'm", "1.250.000", "7 250 500,5". One or two digits behind
 * the last comma or point are decimals, three are a group.
 */
export function readCopiedAmount(text: string): string {
  const [, whole = '', decimals] = /^(.*?)(?:[.,](\d{1,2}))?\D*$/s.exec(text) ?? []
  return whole.replace(/\D/g, '') + (decimals ? `.${decimals}` : '')
}

/** What stands in a money field, and how it is read: with a point for each comma that was typed as the decimal one. */
type ShownAmount = { text: string; read: string }

/** For one money field: reads what stands there after an edit. `entered` is what the edit has brought, where the keyboard says it. */
export function createAmountReader() {
  /**
   * Somebody may type the commas of "1,250,000" himself. At "1,2" nobody knows it yet: three digits behind the comma tell that it parts
   * thousands. Until then these are the digits before it.
   */
  let thousands: string | undefined

  return (shown: ShownAmount, typed: string, entered = typed): string => {
    const text = withDecimalPoint(shown, typed)
    // A keyboard's clipboard strip enters a whole amount without a paste event. Others send all of the text anew for a single key.
    const isWholeAmount = entered.length !== 1 && !isOneKey(shown.read, text)
    if (isWholeAmount) return typed.replace(entered, () => readCopiedAmount(entered))

    const [whole = '', decimals] = toRawNumber(text).split('.')
    const isPointNew = decimals === '' && !shown.read.includes('.')
    if (isPointNew) {
      const mayPartThousands = /^[1-9]\d{0,2}$/.test(whole) || whole === thousands // "1," and then "1,250,"
      thousands = mayPartThousands && !typed.includes('.') ? whole : undefined
    }
    const isThirdDecimal = decimals?.length === 3 && toRawNumber(shown.read) === `${whole}.${decimals.slice(0, 2)}`
    if (!isThirdDecimal || whole !== thousands) return text
    thousands = whole + decimals
    return text.replace('.', ',')
  }
}

/** The field's own commas stand before three digits. One that is typed with fewer behind it is the decimal one, as Uzbek sums have it. */
function withDecimalPoint({ text, read }: ShownAmount, typed: string): string {
  if (text.length !== read.length) return typed
  const { start, end } = findChange(text, typed)
  const added = typed.slice(start, typed.length - end)
  const behind = read.slice(read.length - end)
  const isDecimal = added === ',' && /^\d{0,2}$/.test(behind)
  return read.slice(0, start) + (isDecimal ? '.' : added) + behind
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

function isOneKey(before: string, typed: string): boolean {
  // No key leaves "1 250" or "1250,5" in a field that groups its digits itself.
  if (/\d\s+\d|\d{4},\d{1,2}$/.test(typed)) return false
  // The same digits in other groups were entered as a whole: "500,00" over "50,000".
  if (digitsOf(typed) === digitsOf(before)) return typed.endsWith('.')
  const [old, now] = [toRawNumber(before), toRawNumber(typed)]
  const { start, end } = findChange(old, now)
  return now.length - start - end <= 1
}

/** How many signs two texts have in common at their start, and behind that at their end. */
function findChange(old: string, now: string): { start: number; end: number } {
  const shorter = Math.min(old.length, now.length)
  let start = 0
  while (start < shorter && old[start] === now[start]) start++
  let end = 0
  while (end < shorter - start && old.at(-1 - end) === now.at(-1 - end)) end++
  return { start, end }
}
