import type { AssistantAnswer, AssistantRequest } from '#/assistant/assistantAnswer'
import { beginExpense, continueExpense, undoExpense } from './expenseSteps.ts'
import { explainEntry, openPage } from './pages.ts'
import { answerDebtOf, answerEntity, search } from './people.ts'
import type { Pharmacy } from './pharmacy.ts'
import { answerReading, goOn, inFull, type Phrase, readQuestion } from './question.ts'
import { wordsOf } from './words.ts'

const UNDO = 'undo:'

/** The answer to one turn; nothing when it is not understood. There is no guessing: a question of which a word stays over has no answer. */
export async function answerTurn(pharmacy: Pharmacy, request: AssistantRequest): Promise<AssistantAnswer | undefined> {
  const { text = '', reply = '', select } = request
  if (select) return answerEntity(pharmacy, select)
  if (reply === '__cancel') return { status: 'info', message: 'Bekor qilindi' }
  if (reply.startsWith(UNDO)) return undoExpense(pharmacy, reply.slice(UNDO.length))
  return (await continueExpense(pharmacy, request)) ?? answerQuestion(pharmacy, text, request)
}

async function answerQuestion(pharmacy: Pharmacy, text: string, { prev, context }: AssistantRequest): Promise<AssistantAnswer | undefined> {
  const phrases = await readPhrases(pharmacy)
  const words = replaceNames(wordsOf(text), phrases)
  const read = (asked: readonly string[]) => readQuestion(asked, pharmacy, phrases)
  const reading = read(words)
  if (reading?.rule) return answerReading(pharmacy, reading)

  const told =
    (await explainEntry(pharmacy, words)) ??
    openPage(words) ??
    (await beginExpense(pharmacy, words)) ??
    (await answerSearch(pharmacy, text)) ??
    (await answerDebtOf(pharmacy, words, context ?? undefined))
  if (told || !reading) return told

  const whole = goOn(reading, prev ? read(replaceNames(wordsOf(prev.question), phrases)) : undefined)
  const answer = await answerReading(pharmacy, whole)
  return answer && { question: inFull(whole), ...answer }
}

const COMMAND = /^(qidir(ing|ib)?|ber(ing)?)$/i

/** "Aziza qidir" or "qidir Aziza" */
async function answerSearch(pharmacy: Pharmacy, text: string): Promise<AssistantAnswer | undefined> {
  const words = text.split(/\s+/)
  const term = words.filter((word) => !COMMAND.test(word)).join(' ')
  if (term === '' || !words.some((word) => /^qidir/i.test(word))) return undefined
  const data = await search(pharmacy, term)
  return data ? { status: 'ok', understood: `Qidiruv: ${term}`, data } : { status: 'empty', message: `«${term}» topilmadi` }
}

type Taught = Phrase & { entity_name: string | null }

/** What the director has taught, the longest first. */
async function readPhrases({ rows }: Pharmacy): Promise<Taught[]> {
  const approved = await rows<{ phrase: string; intent: string; entity_name: string | null }>(
    `select phrase, coalesce(intent, '') as intent, entity_name from ai_glossary where status = 'approved' order by length(phrase) desc, phrase`,
  )
  return approved.map(({ phrase, ...meaning }) => ({ words: wordsOf(phrase).join(' '), ...meaning })).filter(({ words }) => words)
}

/** A phrase may stand for a person or a firm. */
function replaceNames(words: readonly string[], phrases: readonly Taught[]): string[] {
  return phrases
    .reduce((text, { words, intent, entity_name }) => {
      return entity_name && !intent ? ` ${text} `.replace(` ${words} `, ` ${wordsOf(entity_name).join(' ')} `).trim() : text
    }, words.join(' '))
    .split(' ')
}
