import { isTime, TIME_ENDINGS, TIME_WORDS } from './periods.ts'
import { mendBeginning, mendEnding, SHORTEST, withSwaps } from './spelling.ts'
import { isFormOf, KNOWN, meaningOf } from './words.ts'

const STEMS = [...KNOWN, ...TIME_WORDS.map((stem) => ({ stem, endings: TIME_ENDINGS, meaning: stem }))].filter(
  ({ stem }) => stem.length >= SHORTEST,
)

/** The word with its slip mended, when it can be only one of those that the assistant knows: "xarjat" is "xarajat". */
function mendWord(word: string): string {
  if (meaningOf(word) || isTime(word)) return word
  const swapped = withSwaps(word)
  const near = STEMS.flatMap(({ stem, endings, meaning }) => {
    const mended =
      mendBeginning(word, stem, endings) ?? mendEnding(word, stem, endings) ?? swapped.find((one) => isFormOf(one, stem, endings))
    return mended ? [{ mended, meaning }] : []
  })
  const [first] = near
  const isClear = first && near.every(({ meaning }) => meaning === first.meaning) && !UNTOUCHED.includes(first.meaning)
  return isClear ? first.mended : word
}

/** "Salim" is no greeting. */
const UNTOUCHED = ['other', 'greeting', 'thanks']

/** The words without slips of the finger; a word of somebody's name stays as it is. */
export const mendWords = (words: readonly string[], names: ReadonlySet<string>): string[] =>
  words.map((word) => (names.has(word) ? word : mendWord(word)))
