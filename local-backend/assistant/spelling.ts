import { CYRILLIC_TO_LATIN, withoutSigns } from '#/core/textSearch'

/* How people write: in two alphabets, without apostrophes, and with slips of the finger. */

/** As people pronounce them: "sirk", not "tsirk". */
const LETTERS: Readonly<Record<string, string>> = { ...CYRILLIC_TO_LATIN, ц: 's' }

/** In Latin letters, small, without apostrophes: phones have many of them, and people leave them out. */
export const plain = (text: string): string =>
  withoutSigns(
    text
      .toLowerCase()
      .replace(/(?<!\p{L})е|(?<=[аеёиоуўэюя])е/gu, 'ye')
      .replace(/[\u0400-\u04ff]/g, (letter) => LETTERS[letter] ?? letter),
  )

/** Many write k for q and h for x, or the other way round: keyboards without the Uzbek letters have no others. */
export const soundOf = (word: string): string => word.replaceAll('q', 'k').replaceAll('x', 'h')

/** Letters to add, drop or exchange, and neighbours to swap, until one word is the other. */
export function slipsBetween(a: string, b: string): number {
  const rows = [Array.from({ length: b.length + 1 }, (_, index) => index)]
  const at = (row: number, column: number) => rows[row]?.[column] ?? Number.POSITIVE_INFINITY
  for (let i = 1; i <= a.length; i++) {
    const row = [i]
    rows.push(row)
    for (let j = 1; j <= b.length; j++) {
      const isSame = a[i - 1] === b[j - 1]
      const isSwapped = i > 1 && j > 1 && a[i - 1] === b[j - 2] && a[i - 2] === b[j - 1]
      row[j] = Math.min(at(i - 1, j) + 1, at(i, j - 1) + 1, at(i - 1, j - 1) + (isSame ? 0 : 1), isSwapped ? at(i - 2, j - 2) + 1 : 99)
    }
  }
  return at(a.length, b.length)
}

/** In shorter words one letter makes another word. */
export const SHORTEST = 5

/** The word with the stem in place of a beginning that is one slip away from it: "bugngi" is "bugungi". The first letter is never the slip. */
export function mendBeginning(word: string, stem: string, endings: RegExp): string | undefined {
  if (stem[0] !== word[0]) return undefined
  const lengths = [0, 1, -1].map((more) => stem.length + more).filter((length) => length <= word.length)
  const length = lengths.find((end) => endings.test(word.slice(end)) && slipsBetween(word.slice(0, end), stem) === 1)
  return length === undefined ? undefined : stem + word.slice(length)
}

const ENDINGS = 'lar lari larni larga larimiz si ning miz imiz gi da dagi ni di dik dimi gan'.split(' ')
/** They turn the meaning around: "qarzsiz". */
const NO_SLIPS = /^(?:siz|li|gar|dor)/

/** The word with a slip in what follows the stem mended: "savdosu" is "savdosi". */
export function mendEnding(word: string, stem: string, endings: RegExp): string | undefined {
  const rest = word.startsWith(stem) ? word.slice(stem.length) : ''
  const isNear = (ending: string) => rest[0] === ending[0] && endings.test(ending) && slipsBetween(rest, ending) === 1
  const meant = rest.length > 1 && !NO_SLIPS.test(rest) ? ENDINGS.find(isNear) : undefined
  return meant && stem + meant
}

/** The word with each two neighbours swapped, but for the first letter. */
export const withSwaps = (word: string): string[] =>
  [...word].slice(2).map((letter, index) => word.slice(0, index + 1) + letter + word[index + 1] + word.slice(index + 3))
