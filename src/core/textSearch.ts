export const CYRILLIC_TO_LATIN: Record<string, string> = {
  а: 'a', б: 'b', в: 'v', г: 'g', ғ: "g'", д: 'd', е: 'e', ё: 'yo', ж: 'j', з: 'z', и: 'i', й: 'y', к: 'k', қ: 'q', л: 'l', м: 'm',
  н: 'n', о: 'o', ў: "o'", п: 'p', р: 'r', с: 's', т: 't', у: 'u', ф: 'f', х: 'x', ҳ: 'h', ц: 'ts', ч: 'ch', ш: 'sh', щ: 'sh', ъ: "'",
  ы: 'i', ь: '', э: 'e', ю: 'yu', я: 'ya',
} // biome-ignore format: a table

/** Small Latin letters for both alphabets. */
const toLatin = (text: string): string => text.toLowerCase().replace(/[Ѐ-ӿ]/g, (letter) => CYRILLIC_TO_LATIN[letter] ?? letter)

/** Each keyboard has another sign for "o‘" and "g‘", and many people leave it out. */
export const SIGN = "['‘’ʻʼ`´]"
const SIGNS = new RegExp(SIGN, 'g')
export const withoutSigns = (text: string): string => text.replace(SIGNS, '')

/**
 * Letters that people exchange: "oktosh" for "Oqtosh", "yuldosheva" for "Yo‘ldosheva", "grand farm" for "Grand Pharm", "turdiev" for
 * "Turdiyev". Whoever has typed the half of such a pair must still find the name.
 */
const SAME_LETTERS = { x: 'h', q: 'k', u: 'o', ph: 'p', f: 'p', ae: 'aye', ie: 'iye' } as const

/** One way to write what people write in two alphabets, with several apostrophes, and with other letters. The backend's `search_text` writes the same. */
export function transliterateForSearch(text?: string | null): string {
  const latin = withoutSigns(toLatin(text ?? ''))
    .normalize('NFD')
    .replace(/[\u0300-\u036F]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
  return Object.entries(SAME_LETTERS).reduce((letters, [one, other]) => letters.replaceAll(one, other), latin)
}

/** The words of a search, which may stand in any order. A phone stays whole. */
export const wordsOfSearch = (letters: string): string[] =>
  /\p{L}/u.test(letters) ? letters.split(/[\s-]+/).filter((word) => /[\p{L}\p{N}]/u.test(word)) : [letters]

/** The digits of a phone, however they are grouped; nothing of a text with letters. */
const digitsOf = (text: string) => (/\p{L}/u.test(text) ? '' : text.replace(/\D/g, ''))

type Searched = string | number | null | undefined

/** Tells whether one of the texts holds what somebody has typed. Phones are found by their digits, too. */
export function searchFor(typed: string): (...texts: Searched[]) => boolean {
  const words = wordsOfSearch(transliterateForSearch(typed))
  const digits = digitsOf(typed)
  function holds(text: Searched) {
    const letters = transliterateForSearch(String(text ?? ''))
    return words.every((word) => letters.includes(word)) || (digits !== '' && typeof text === 'string' && digitsOf(text).includes(digits))
  }
  return (...texts) => texts.some(holds)
}
