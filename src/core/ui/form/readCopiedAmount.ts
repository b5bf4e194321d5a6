import { toRawNumber } from '#/core/numberFormat'

/**
 * The raw number in a copied text, whoever wrote it: "1 250 000 so'm", "1.250.000", "7 250 500,5". One or two digits behind
 * the last comma or point are decimals, three are a group.
 */
export function readCopiedAmount(text: string): string {
  const [, whole = '', decimals] = /^(.*?)(?:[.,](\d{1,2}))?\D*$/s.exec(text) ?? []
  return whole.replace(/\D/g, '') + (decimals ? `.${decimals}` : '')
}

/**
 * What stands in a money field after an edit. A keyboard's clipboard strip enters a whole amount without a paste event, and it is read like
 * a pasted one. Some keyboards send all of the text anew for a single key: that is typing.
 */
export function readTypedAmount(before: string, typed: string, entered = typed): string {
  return entered.length === 1 || isOneKey(before, typed) ? typed : typed.replace(entered, () => readCopiedAmount(entered))
}

const digitsOf = (text: string) => text.replace(/\D/g, '')

function isOneKey(before: string, typed: string): boolean {
  // No key leaves "1 250" or "1250,5" in a field that groups its digits itself.
  if (/\d\s+\d|\d{4},\d{1,2}$/.test(typed)) return false
  // The same digits in other groups were entered as a whole: "500,00" over "50,000".
  if (digitsOf(typed) === digitsOf(before)) return typed.endsWith('.')
  return countNewSigns(toRawNumber(before), toRawNumber(typed)) <= 1
}

function countNewSigns(old: string, now: string): number {
  const shorter = Math.min(old.length, now.length)
  let same = 0
  while (same < shorter && old[same] === now[same]) same++
  let sameAtEnd = 0
  while (sameAtEnd < shorter - same && old.at(-1 - sameAtEnd) === now.at(-1 - sameAtEnd)) sameAtEnd++
  return now.length - same - sameAtEnd
}
