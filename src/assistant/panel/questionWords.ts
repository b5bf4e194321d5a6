/** The words that carry a meaning: short ones are the same in every question. */
function wordsOf(text: string): Set<string> {
  const words = text.toLowerCase().replace(/[^\p{L}\p{N}' ]/gu, ' ')
  return new Set(words.split(/\s+/).filter((word) => word.length > 2))
}

/** Whether somebody has asked the same again in other words. */
export function isSimilarQuestion(text: string, earlier: string): boolean {
  const [words, earlierWords] = [wordsOf(text), wordsOf(earlier)]
  const smaller = Math.min(words.size, earlierWords.size)
  const shared = [...words].filter((word) => earlierWords.has(word)).length
  return smaller > 0 && shared / smaller >= 0.5
}

/** The first that fits counts, so "kecha" makes any question without a debt one about attendance. */
const TOPICS: readonly (readonly [parts: readonly string[], label: string])[] = [
  [['pastav', 'postav', 'qarz'], 'Qarzlar'],
  [['kel', 'davomat', 'kech'], 'Davomat'],
  [['xarajat', 'chiqim'], 'Xarajatlar'],
  [['savdo', 'aylanma', 'tushum'], 'Savdo'],
  [['xodim', 'hodim'], 'Xodimlar'],
]

/** What the question seems to be about, shown while the answer is on its way. The empty text when nothing tells. */
export function guessAiTopic(question: string): string {
  const text = question.toLowerCase()
  return TOPICS.find(([parts]) => parts.some((part) => text.includes(part)))?.[1] ?? ''
}
