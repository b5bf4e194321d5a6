import { DICTIONARY, type Meaning } from './dictionary.ts'
import { plain, soundOf } from './spelling.ts'

/*
 * How questions are read: by whole words, each with the endings that Uzbek adds to it. What the dictionary does not know stays over, and a
 * question of which something stays over is not understood.
 */

/** Amounts stay together: "1,5", "-50". The signs behind them are words: "100$" is no 100 so'm. */
export const wordsOf = (text: string): string[] => plain(text).match(/(?:(?<=^|\s)-)?\d+(?:[.,]\d+)*|\p{L}+|[%\p{Sc}]/gu) ?? []

/** No word has more than six. Without a limit, "savdoimimimim…" would have more readings than anybody can try. */
const ENDINGS = /^(?:lar?|imiz|ingiz|miz|ngiz|yimiz|im|ing|m|i|si|ni|ning|niki|ga|ka|qa|da|dan|gi|ki|cha|chi|mi|yam|lik|roq){0,6}$/
/** Of what has happened or is happening. */
const VERB_ENDINGS =
  /^(?:(?:i?sh)?(?:[dt]i|[gkq]an)|[ai]?yap(?:ti|man|miz)|i?b(?:di)?)(?:k|m|ng|miz|man|ngiz|lar|i|di|mi|chi|ni|da|dan|ga){0,4}$/
/** Of what has not happened, or will happen: another question. */
const OTHER_VERB_ENDINGS = /^(?:ma.*|[ay]{0,2}(?:di|man|miz|r).*)$/

const NO_ENDING = /^$/

/** "savdosi" is a form of "savdo". */
export const isFormOf = (word: string, stem: string, endings = ENDINGS): boolean =>
  word.startsWith(stem) && endings.test(word.slice(stem.length))

export type Known = { stem: string; endings: RegExp; meaning: Meaning }

/** The longest first: "qarzimiz" is not "qarz". */
export const KNOWN: readonly Known[] = (Object.keys(DICTIONARY) as Meaning[])
  .flatMap((meaning) => DICTIONARY[meaning].split(' ').flatMap((entry) => readEntry(entry, meaning)))
  .sort((a, b) => b.stem.length - a.stem.length)

function readEntry(entry: string, meaning: Meaning): Known[] {
  const stem = entry.replace(/[-!]$/, '')
  if (entry.endsWith('!')) return [{ stem, endings: NO_ENDING, meaning }]
  if (!entry.endsWith('-')) return [{ stem, endings: ENDINGS, meaning }]
  return [
    { stem, endings: VERB_ENDINGS, meaning },
    { stem, endings: OTHER_VERB_ENDINGS, meaning: 'other' },
  ]
}

/** Their sounds are drawn once: a question looks thousands of times for its words, and nobody else is served meanwhile. */
const SOUNDS = KNOWN.map((known) => ({ ...known, stem: soundOf(known.stem) }))

export function meaningOf(word: string): Meaning | undefined {
  const sound = soundOf(word)
  return SOUNDS.find(({ stem, endings }) => isFormOf(sound, stem, endings))?.meaning
}

/** One word of a pattern: "savdo" as the dictionary has it, any other word as it stands there, or "shu|bu" for either. */
export const fits = (word: string, pattern: string): boolean =>
  pattern
    .split('|')
    .some((one) => (Object.hasOwn(DICTIONARY, one) ? meaningOf(word) === one : isFormOf(soundOf(word), soundOf(plain(one)))))

/** The words without those of a phrase that stands among them, its words side by side; nothing when it does not. */
export function takePhrase(words: readonly string[], phrase: string): string[] | undefined {
  const patterns = phrase.split(' ')
  const start = words.findIndex((_, index) => patterns.every((pattern, at) => fits(words[index + at] ?? '', pattern)))
  return start < 0 ? undefined : words.toSpliced(start, patterns.length)
}

/** The words without one for each word of the pattern, in any order; nothing when one is missing. */
export function takeAll(words: readonly string[], patterns: string): string[] | undefined {
  return patterns.split(' ').reduce<string[] | undefined>((left, pattern) => left && takePhrase(left, pattern), [...words])
}

/** The words that none of the patterns knows. */
export const without = (words: readonly string[], patterns: string): string[] =>
  words.filter((word) => !patterns.split(' ').some((pattern) => pattern && fits(word, pattern)))

export const withoutFillers = (words: readonly string[]): string[] =>
  words.filter((word) => !['filler', 'greeting', 'thanks', 'qancha'].includes(meaningOf(word) ?? ''))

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
