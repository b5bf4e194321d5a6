import type { AssistantAnswer, AssistantRequest } from '#/assistant/assistantAnswer'
import { answerArrivalOf } from './arrivals.ts'
import { askBack, offerFigures, placeIn, questionOf, readChoice } from './askBack.ts'
import { type Debtor, readEverybody } from './debtors.ts'
import { beginExpense, continueExpense, readReply, undoExpense } from './expenseSteps.ts'
import { completeWith, namesDebtors, withScope, withSubject } from './followUps.ts'
import { readIdioms } from './idioms.ts'
import { isCalled, takeName } from './names.ts'
import { findNamed } from './namesakes.ts'
import { openPage } from './pages.ts'
import { answerPaidToSupplier, answerSpentOn, answerWages } from './paidTo.ts'
import { answerDebtOf, answerEntity, offerAbout, search, showFound } from './people.ts'
import { isJoin, takePeriod } from './periods.ts'
import type { Pharmacy } from './pharmacy.ts'
import {
  answerReading,
  goOn,
  inFull,
  isFollowUp,
  namesOtherTime,
  nearestQuestion,
  OTHER_TIME,
  type Phrase,
  type Reading,
  readQuestion,
  takeBranch,
} from './question.ts'
import { explain, refuse, refuseWith } from './refusal.ts'
import { mendWords } from './slips.ts'
import { capitalized } from './texts.ts'
import { meaningOf, without, withoutFillers, wordsOf } from './words.ts'

/*
 * The way of a question. `idioms.ts` turns what people say into the words of `dictionary.ts`. A figure comes from a rule in `areas/`, whose
 * words are all that the question may hold; what concerns one person or firm from `arrivals.ts`, `paidTo.ts` and `people.ts`. A question of
 * which a word stays over has no answer: there is no guessing. It leads to a page, by the table in `pages.ts`.
 */

const UNDO = 'undo:'

/** The answer to one turn; nothing when it is not understood. */
export async function answerTurn(pharmacy: Pharmacy, request: AssistantRequest): Promise<AssistantAnswer | undefined> {
  const { text = '', select, context } = request
  const reply = readReply(request) || readChoice(request)
  if (select) return answerEntity(pharmacy, select)
  if (reply === '__cancel') return { status: 'info', message: 'Bekor qilindi' }
  if (reply.startsWith(UNDO)) return undoExpense(pharmacy, reply.slice(UNDO.length))
  const chosen = questionOf(reply)
  if (chosen) {
    const { question, meant } = chosen
    const answer = await answerQuestion({ ...pharmacy, meant }, question, request)
    return answer && { question, ...answer }
  }
  const pressed = reply ? undefined : await pressOnCard(pharmacy, request)
  if (pressed) return pressed
  // Who names somebody anew may mean another one of that name.
  const isNamed = context && wordsOf(text).some((word) => isCalled([word], wordsOf(context.name), { isStaff: true }))
  const meant = isNamed ? undefined : context?.id
  return (await continueExpense(pharmacy, { ...request, reply })) ?? answerQuestion({ ...pharmacy, meant }, text, request)
}

/** "Ikkinchisi" after a card of debtors. It has no state, so the question before is asked again. */
async function pressOnCard(pharmacy: Pharmacy, request: AssistantRequest): Promise<AssistantAnswer | undefined> {
  const [place, question] = [placeIn(request.text ?? ''), request.prev?.question]
  if (place === 0 || !question) return undefined
  const data = (await answerQuestion(pharmacy, question, { ...request, prev: null }))?.data
  const entity = data?.type === 'debt_choices' ? data.items?.[place - 1]?.entity : undefined
  return entity && { question, ...(await answerEntity(pharmacy, entity)) }
}

const GREETING = "Assalomu alaykum! Savdo, xarajat, foyda, qarzlar, xodimlar yoki qoldiq haqida so'rang. Masalan: «Bugungi savdo»."
const THANKS = "Arzimaydi! Yana savol bo'lsa, yozing."

/** Who says nothing but a greeting asks for nothing. */
function greet(words: readonly string[]): AssistantAnswer | undefined {
  const meanings = words.map(meaningOf).filter((one) => one !== 'filler')
  if (meanings.length === 0 || !meanings.every((one) => one === 'greeting' || one === 'thanks')) return undefined
  return { status: 'info', message: meanings.includes('greeting') ? GREETING : THANKS }
}

type Read = (text: string) => string[]

const readerWith =
  (phrases: readonly Taught[]): Read =>
  (text) =>
    readWages(replaceNames(readIdioms(readFollowUp(wordsOf(text))), phrases))

/** "oylik" alone are the wages, "oylik savdo" is that of a month. */
const readWages = (words: string[]) => (withoutFillers(words).join() === 'oylik' ? ['oyliklar'] : words)

/** "va xarajat" is "xarajat-chi". */
const readFollowUp = (words: readonly string[]) => (/^(?:va|unda)$/.test(words[0] ?? '') ? [...words.slice(1), 'chi'] : words)

async function answerQuestion(pharmacy: Pharmacy, text: string, request: AssistantRequest): Promise<AssistantAnswer | undefined> {
  const phrases = await readPhrases(pharmacy)
  const read = readerWith(phrases)
  const words = read(text)
  const greeting = greet(words)
  if (greeting) return greeting

  const before = request.prev ? read(request.prev.question) : []
  const question = completeWith(before, words, pharmacy.today)?.join(' ')
  const ofSomebody = question && (await answerQuestion(pharmacy, question, { ...request, prev: null }))
  if (ofSomebody) return { question, ...ofSomebody }

  const answer = (asked: readonly string[]) => answerWords(pharmacy, asked, { phrases, before, context: request.context })
  const told =
    (await answer(words)) ?? openPage(wordsOf(text)) ?? (await beginExpense(pharmacy, words)) ?? (await answerSearch(pharmacy, text))
  if (told) return told

  const everybody = await readEverybody(pharmacy)
  const named = findNamed(pharmacy, everybody, without(withoutFillers(words), 'telefon'))
  if (named.length > 0) {
    if (words.some((word) => meaningOf(word) === 'telefon')) return showPhones(named)
    // "Jasur" after "Madina keldimi" is "Jasur-chi?".
    return (before.length > 0 ? await answer([...words, 'chi']) : undefined) ?? offerAbout(named)
  }

  const names = new Set([...everybody.map(({ entity }) => entity.name), ...pharmacy.branches.map(({ nom }) => nom)].flatMap(wordsOf))
  const mended = mendWords(words, names)
  const slips = mended.filter((word, index) => word !== words[index]).map((word) => `«${word}»`)
  const answered = slips.length > 0 ? await answer(mended) : undefined
  if (answered) return { question: mended.join(' '), corrected: `${slips.join(', ')} deb tushundim`, ...answered }
  return namesOtherTime(mended, pharmacy, phrases) ? OTHER_TIME : explain(pharmacy, mended)
}

function showPhones(named: readonly Debtor[]): AssistantAnswer {
  const names = [...new Set(named.map(({ entity }) => entity.name))].join(', ')
  return { status: 'ok', understood: `Telefon: ${names}`, data: showFound(named, names) }
}

/** What somebody reads whose question nobody has understood. */
export async function refuseQuestion(pharmacy: Pharmacy, text: string): Promise<AssistantAnswer> {
  const phrases = await readPhrases(pharmacy)
  const words = readerWith(phrases)(text)
  const expense = await asExpense(pharmacy, words)
  return expense ? refuseWith('Xarajat yozish', ['xarajat'], expense) : refuse(pharmacy, words, nearestQuestion(words, pharmacy, phrases))
}

/** "Taksiga 25 ming ketdi" tells of an expense. It is written only for who says so: "25 ming taksi xarajat yoz". */
async function asExpense(pharmacy: Pharmacy, words: readonly string[]): Promise<string | undefined> {
  const spent = without(words, 'ketdi toladi oldi xarajat yoz')
  const command = [...spent, 'xarajat', 'yoz']
  const isTold = spent.length < words.length || words.some((word) => /^(?:ming|mln)$/.test(word))
  return isTold && (await beginExpense(pharmacy, command)) ? capitalized(command.join(' ')) : undefined
}

type Circumstances = { phrases: readonly Taught[]; before: readonly string[]; context: AssistantRequest['context'] }

/** A question about figures or about somebody. */
async function answerWords(
  pharmacy: Pharmacy,
  words: readonly string[],
  circumstances: Circumstances,
): Promise<AssistantAnswer | undefined> {
  const { phrases, before, context } = circumstances
  if (words.some((word) => OWN.test(word))) return undefined
  const goesOn = before.length > 0 && (isFollowUp(words, pharmacy) || namesDebtors(words, before))
  // "Filiallarda-chi?" asks for the same of all branches.
  const reading = readQuestion(goesOn && meaningOf(words[0] ?? '') === 'filial' ? ['barcha', ...words] : words, pharmacy, phrases)
  if (reading?.rule && !goesOn) return answerReading(pharmacy, reading)
  if (before.length > 0) return answerNext(pharmacy, words, { ...circumstances, reading, goesOn })
  return (await answerAboutSomebody(pharmacy, words, context)) ?? offerScope(reading)
}

/** What has no subject of its own, or says that it goes on, after the question `before`. */
async function answerNext(
  pharmacy: Pharmacy,
  words: readonly string[],
  { phrases, before, context, goesOn, reading: alone }: Circumstances & { reading?: Reading; goesOn: boolean },
): Promise<AssistantAnswer | undefined> {
  const read = (asked: readonly string[]) => readQuestion(asked, pharmacy, phrases)
  const earlier = read(before)
  const besideEarlier = (alone?.versus || words.some(isJoin)) && read([...wordsOf(inFull({ ...earlier, rule: undefined })), ...words])
  // "Noyabr bilan solishtir" after "Dekabr savdosi", "Sergeli bilan solishtir" after "Chilonzor savdosi"
  const isBeside = besideEarlier && (besideEarlier.beside || alone?.versus || takePeriod(words, pharmacy.today).period)
  const reading = isBeside ? besideEarlier : alone
  // "Mijozlar-chi?" after a question about debts, "Madina-chi?" after one about Aziza.
  const ofOthers = goesOn ? withSubject(words, before, pharmacy.today) : words
  const ofSubject = ofOthers !== words && (reading?.rule || !reading) ? read(ofOthers) : undefined
  // "Xodimlarniki" alone never asks who they are.
  const isOwners = goesOn && words.at(-1)?.endsWith('niki') && reading?.rule
  const part = ofSubject?.rule ? ofSubject : isOwners ? undefined : reading
  // Only figures of days have a first and a last branch.
  if (part && (part.rule || (earlier?.rule && (!part.wants || earlier.rule.days === 'any')))) {
    const whole = goOn(part, earlier)
    const answer = await answerReading(pharmacy, whole)
    return answer && { question: inFull(whole), ...answer }
  }
  // "Kecha-chi?" after "Madina keldimi", "Chilonzorda" after "suvga qancha ketdi"
  const isScopeAlone = part && !part.wants && (part.period || part.branch)
  const asked = isScopeAlone ? withScope(pharmacy, before, part) : ofOthers
  const answer = await answerAboutSomebody(pharmacy, asked, context)
  if (!answer) return offerScope((isScopeAlone && read(asked)) || reading)
  return asked === words ? answer : { question: asked.join(' '), ...answer }
}

const offerScope = (reading?: Reading) =>
  reading && !reading.rule && !reading.wants && !reading.unclear ? offerFigures(inFull(reading)) : undefined

/** The director's own wages stand on a page of his own. */
const OWN = /^(?:oylig|maosh|avans|bonus)im/

async function answerAboutSomebody(pharmacy: Pharmacy, words: readonly string[], context: AssistantRequest['context']) {
  const { period, rest } = takePeriod(words, pharmacy.today)
  const { branch, rest: withoutScope } = takeBranch(rest, pharmacy)
  return (
    askBack(withoutScope, { period: period?.name, branch: branch?.nom }) ??
    (await answerArrivalOf(pharmacy, words)) ??
    (await answerWages(pharmacy, words)) ??
    (await answerPaidToSupplier(pharmacy, words)) ??
    (await answerDebtOf(pharmacy, words, context ?? undefined)) ??
    (await answerSpentOn(pharmacy, words))
  )
}

const COMMAND = /^(qidir(ing|ib)?|ber(ing)?)$/i

/** "Aziza qidir" or "qidir Aziza" */
async function answerSearch(pharmacy: Pharmacy, text: string): Promise<AssistantAnswer | undefined> {
  const words = text.split(/\s+/)
  const term = words.filter((word) => !COMMAND.test(word)).join(' ')
  if (term === '' || !words.some((word) => /^qidir/i.test(word))) return undefined
  const data = showFound(search(await readEverybody(pharmacy), term), term)
  return data ? { status: 'ok', understood: `Qidiruv: ${term}`, data } : { status: 'empty', message: `«${term}» topilmadi` }
}

type Taught = Phrase & { entity_name: string | null }

/** What the director has taught, the longest first. */
async function readPhrases({ rows }: Pharmacy): Promise<Taught[]> {
  const approved = await rows<{ phrase: string; intent: string; entity_name: string | null }>(
    `select phrase, coalesce(intent, '') as intent, entity_name from ai_glossary where status = 'approved' order by length(phrase) desc, phrase`,
  )
  return approved
    .map(({ phrase, ...meaning }) => ({ words: readIdioms(wordsOf(phrase)), ...meaning }))
    .filter(({ words }) => words.length > 0)
}

/** A phrase may stand for a person or a firm. */
function replaceNames(words: readonly string[], phrases: readonly Taught[]): string[] {
  return phrases.reduce<string[]>(
    (text, { words: taught, intent, entity_name }) => {
      const rest = entity_name && !intent ? takeName(text, taught) : undefined
      return rest ? [...wordsOf(entity_name ?? ''), ...rest] : text
    },
    [...words],
  )
}
