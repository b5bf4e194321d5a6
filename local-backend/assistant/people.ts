import type { AnswerData, AnswerEntity, AskOption, AssistantAnswer } from '#/assistant/assistantAnswer'
import { searchFor } from '#/core/textSearch'
import { offer, questionValue } from './askBack.ts'
import {
  type Debtor,
  KINDS,
  type Kind,
  kindOf,
  offerDebtors,
  readClients,
  readEmployees,
  readEverybody,
  readSuppliers,
  showDebt,
} from './debtors.ts'
import { lettersOf } from './names.ts'
import { findNamed } from './namesakes.ts'
import { GIVES } from './paidTo.ts'
import type { Pharmacy } from './pharmacy.ts'
import { slipsBetween } from './spelling.ts'
import { capitalized } from './texts.ts'
import { isFormOf, meaningOf, takePhrase, without, withoutFillers, wordsOf } from './words.ts'

/* Questions about one distributor, client or employee: "Ozod Farm qarzi", "uning qarzi", "Aziza qidir". */

const READERS: Readonly<Record<Kind, (pharmacy: Pharmacy) => Promise<Debtor[]>>> = {
  supplier: readSuppliers,
  client: readClients,
  employee: readEmployees,
}

const isKind = (type: string): type is Kind => Object.hasOwn(KINDS, type)

/** Who is meant comes back from the device: only a record that the director can see is answered. */
export async function answerEntity(pharmacy: Pharmacy, { type, id }: AnswerEntity): Promise<AssistantAnswer | undefined> {
  const debtor = isKind(type) && (await READERS[type](pharmacy)).find(({ entity }) => entity.id === id)
  return debtor ? answerDebtor(debtor) : undefined
}

const answerDebtor = async (debtor: Debtor): Promise<AssistantAnswer> => ({
  status: 'ok',
  understood: `${debtor.entity.name}, qarz`,
  entity: debtor.entity,
  data: await showDebt(debtor),
})

const MOST_CHOICES = 20
const DEBTS: readonly string[] = ['qarz', 'qarzdor', 'qarzimiz']

/** "… qarzi" with a name, or with "uning" for whom the last answers spoke of. */
export async function answerDebtOf(
  pharmacy: Pharmacy,
  words: readonly string[],
  context?: AnswerEntity,
): Promise<AssistantAnswer | undefined> {
  const debts = words.filter((word) => DEBTS.includes(meaningOf(word) ?? ''))
  if (debts.length === 0 && !words.some((word) => GIVES.test(word))) return undefined // "Nodira to'ladimi"
  const called = without(withoutFillers(words), 'qarz qarzdor qarzimiz bizga pul qoldi oldi toladi qaytdi muddat qachon nechta')
  const kind = (Object.keys(KINDS) as Kind[]).find((one) => takePhrase(called, KINDS[one].called))
  const name = kind ? without(called, KINDS[kind].called) : called
  if (name.length === 0) return undefined
  if (context && name.length === 1 && ['uning', 'unga', 'undan'].includes(name[0] ?? '')) return answerEntity(pharmacy, context)

  // "Ozod Farmga qarzimiz" and "Aziz bizdan qarzdor": who owes whom is said.
  const has = (meaning: string) => words.some((word) => meaningOf(word) === meaning)
  const isRightWay = ({ entity }: Debtor) => (entity.type === 'supplier' ? !has('bizga') && !has('qarzdor') : !has('qarzimiz'))
  const everybody = (await (kind ? READERS[kind] : readEverybody)(pharmacy)).filter(isRightWay)
  const found = findNamed(pharmacy, everybody, name)
  if (found[0] && found.length === 1) return answerDebtor(found[0])
  found.sort((a, b) => b.value - a.value)
  if (found.length > 1)
    return { status: 'ok', understood: `${name.join(' ')}, qarz`, data: offerDebtors('Qaysi biri?', found.slice(0, MOST_CHOICES)) }
  return debts.length > 0 ? guess(everybody, name) : undefined
}

/** Who says nothing but a name chooses what he wants to know. */
export function offerAbout(named: readonly Debtor[]): AssistantAnswer {
  const [first] = named
  if (named.length === 1 && first) return { ...offer(`${first.entity.name}: nimani aytay?`, questionsAbout(first)), entity: first.entity }
  return offer('Qaysi biri?', named.slice(0, MOST_CHOICES).map(toOption))
}

function toOption(one: Debtor): AskOption {
  const { id, name } = one.entity
  const [called = ''] = KINDS[kindOf(one)].called.split('|')
  const question = kindOf(one) === 'client' ? `Mijoz ${name} qarzi` : name
  return {
    value: questionValue(question, id),
    label: name,
    hint: [capitalized(called), one.note, one.phone].filter(Boolean).join(', '),
  }
}

function questionsAbout(one: Debtor): AskOption[] {
  const { id, name } = one.entity
  const questions = {
    employee: [`${name} keldimi`, `${name} oyligi`, `Xodim ${name} qarzi`],
    supplier: [`Distribyutor ${name} qarzi`, `${name}ga to'lov`],
    client: [`Mijoz ${name} qarzi`],
  }
  return questions[kindOf(one)].map((question) => ({ value: questionValue(question, id), label: question }))
}

/** A name with a slip of the finger is answered, with a word that it is a guess, and others to choose from. */
async function guess(everybody: readonly Debtor[], name: readonly string[]): Promise<AssistantAnswer | undefined> {
  const near = everybody
    .map((debtor) => ({ debtor, slips: slipsOf(name.map(lettersOf), wordsOf(debtor.entity.name).map(lettersOf)) }))
    .sort((a, b) => a.slips - b.slips || b.debtor.value - a.debtor.value)
  const [best, ...others] = near
  if (!best || best.slips >= OTHER_WORD) return undefined
  const equal = near.filter(({ slips }) => slips === best.slips).map(({ debtor }) => debtor)
  if (equal.length > 1)
    return {
      status: 'ok',
      understood: `${name.join(' ')}, qarz`,
      data: offerDebtors('Shuni nazarda tutdingizmi?', equal.slice(0, MOST_CHOICES)),
    }
  const likely = others.filter(({ debtor, slips }) => debtor.value !== 0 || slips < OTHER_WORD * name.length)
  const alternatives = likely.slice(0, MOST_CHOICES).map(({ debtor }) => debtor)
  return {
    ...(await answerDebtor(best.debtor)),
    did_you_mean: { label: best.debtor.entity.name, alternatives: offerDebtors('Qaysi biri?', alternatives) },
  }
}

/** A word that is no slip of any in the name counts as so many. Whoever shares another word is offered before the rest. */
const OTHER_WORD = 100

/** How many letters differ. */
function slipsOf(asked: readonly string[], name: readonly string[]): number {
  const long = name.filter((word) => word.length > 3)
  return asked.reduce((sum, word) => sum + Math.min(OTHER_WORD, ...long.map((own) => slipsOfWord(word, own))), 0)
}

/** The asked word may have endings, which are no slips. */
function slipsOfWord(asked: string, own: string): number {
  const stems = [-1, 0, 1].map((more) => asked.slice(0, own.length + more)).filter((stem) => isFormOf(asked, stem))
  const slips = Math.min(...[asked, ...stems].map((stem) => slipsBetween(stem, own)))
  return slips <= (own.length < 8 ? 1 : 2) ? slips : OTHER_WORD
}

/** Everybody whose name or phone has the text. */
export function search(everybody: readonly Debtor[], term: string): Debtor[] {
  const isFound = searchFor(term)
  return everybody.filter(({ entity, phone }) => isFound(entity.name, phone))
}

export function showFound(found: readonly Debtor[], term: string): AnswerData | undefined {
  if (found.length === 0) return undefined
  const groups = Object.entries(KINDS).map(([kind, { group }]) => ({
    label: group,
    value: found.filter(({ entity }) => entity.type === kind).length,
    tone: 'primary' as const,
  }))
  return {
    type: 'search',
    title: `Qidiruv: ${term}`,
    term,
    total: { label: 'Topildi', value: found.length },
    stats: groups.filter(({ value }) => value > 0),
    items: found.map((one) => ({
      label: one.entity.name,
      value: one.value,
      note: [one.phone, one.note].filter(Boolean).join(' · '),
      source: KINDS[kindOf(one)].group,
    })),
  }
}
