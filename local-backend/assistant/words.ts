/*
 * How questions are read: by whole words, each with the endings that Uzbek adds to it. What no rule knows stays over, and a question of
 * which something stays over is not understood.
 */

/** Phones have many apostrophes, and people leave them out. */
export const plain = (text: string): string => text.toLowerCase().replace(/['‘’ʻʼ`´]/g, '')

/** Amounts stay together: "1,5", "-50". */
export const wordsOf = (text: string): string[] => plain(text).match(/(?:(?<=^|\s)-)?\d+(?:[.,]\d+)*|\p{L}+/gu) ?? []

/** No word has more than six. Without a limit, "savdoimimimim…" would have more readings than anybody can try. */
const ENDINGS = /^(?:lar|imiz|ingiz|miz|ngiz|im|ing|m|i|si|ni|ning|ga|ka|qa|da|dan|gi|cha|chi|mi){0,6}$/

/** "savdosi" is a form of "savdo". */
export const isFormOf = (word: string, stem: string, endings = ENDINGS): boolean =>
  word.startsWith(stem) && endings.test(word.slice(stem.length))

/** One word of a pattern: "savdo", or "shu|bu" for either. */
const fits = (word: string, pattern: string, endings?: RegExp): boolean =>
  plain(pattern)
    .split('|')
    .some((stem) => isFormOf(word, stem, endings))

/** The words without those of a phrase that stands among them, its words side by side; nothing when it does not. */
export function takePhrase(words: readonly string[], phrase: string, endings?: RegExp): string[] | undefined {
  const patterns = phrase.split(' ')
  const start = words.findIndex((_, index) => patterns.every((pattern, at) => fits(words[index + at] ?? '', pattern, endings)))
  return start < 0 ? undefined : words.toSpliced(start, patterns.length)
}

/** The words without one for each word of the pattern, in any order; nothing when one is missing. */
export function takeAll(words: readonly string[], patterns: string): string[] | undefined {
  return patterns.split(' ').reduce<string[] | undefined>((left, pattern) => left && takePhrase(left, pattern), [...words])
}

/** The words that none of the patterns knows. */
export const without = (words: readonly string[], patterns: string): string[] =>
  words.filter((word) => !patterns.split(' ').some((pattern) => pattern && fits(word, pattern)))

/** Words that ask, and say nothing of what is asked. */
const FILLERS =
  "qancha qanday necha bor|bo'ldi|bo'lgan|bo'lyapti|edi|ekan jami|umumiy ko'rsat|ko'rsating|ko'rsatib ayt|ayting|aytib ber|bering " +
  "menga bizda bizning bizni biz iltimos salom summa so'm|so'mlik pul chi ham qani esa bo'yicha hozircha ro'yxat"

export const withoutFillers = (words: readonly string[]): string[] => without(words, FILLERS)

const UNITS: Readonly<Record<string, number>> = { ming: 1e3, mln: 1e6, million: 1e6, mlrd: 1e9, milliard: 1e9 }

/** "50000", "50 000", "50 ming" and "1,5 mln" as whole so'm, and the words around it; nothing unless there is exactly one amount. */
export function takeAmount(words: readonly string[]): { amount: number; rest: string[] } | undefined {
  const isNumber = (word = '') => /^\d/.test(word)
  const start = words.findIndex(isNumber)
  if (start < 0) return undefined
  const length = [...words, ''].slice(start).findIndex((word) => !isNumber(word))
  const unit = UNITS[words[start + length] ?? '']
  const rest = words.toSpliced(start, length + (unit ? 1 : 0))
  const number = toNumber(words.slice(start, start + length).join(' '), unit !== undefined)
  const amount = Math.round(number * (unit ?? 1) * 1000) / 1000 // 1.15 times a million is not whole
  const isSound = Number.isInteger(amount) && amount > 0 && amount < 1e15 && !rest.some(isNumber)
  return isSound ? { amount, rest } : undefined
}

/** Groups of three are the thousands, unless a unit follows: then "1,5" and "1.250" have decimals. */
function toNumber(text: string, hasUnit: boolean): number {
  if (/^\d{1,3}(?: \d{3})+$/.test(text) || (!hasUnit && /^\d{1,3}(?:[.,]\d{3})+$/.test(text))) return Number(text.replace(/\D/g, ''))
  return /^\d+(?:[.,]\d+)?$/.test(text) ? Number(text.replace(',', '.')) : Number.NaN
}
