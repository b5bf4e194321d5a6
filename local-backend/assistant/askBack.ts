import type { AskOption, AssistantAnswer, AssistantRequest } from '#/assistant/assistantAnswer'
import { textsOf } from '../gateway/fields.ts'
import { isCalled } from './names.ts'
import { isAskedBy } from './rule.ts'
import { capitalized } from './texts.ts'
import { isFormOf, wordsOf } from './words.ts'

/** Questions that may ask for several figures: the director chooses. */
const UNCLEAR = [
  {
    when: ['qarz'],
    may: 'pul barcha qoldi qoldiq oldi kim eng kop kam',
    text: 'Kimning qarzi?',
    options: ['Distribyutorlar qarzi', 'Mijozlar qarzi', 'Xodimlar qarzi'],
  },
  {
    when: ['daromad', 'qancha ishlayapti', 'qancha ishladi', 'pul ishladi', 'pul ishlayapti'],
    may: 'sof pul nechta filial barcha',
    text: 'Savdomi yoki sof foydami?',
    options: ['Savdo', 'Sof foyda'],
  },
  {
    when: ['hisobot', 'daromad xarajat', 'ish'],
    may: 'filial barcha kop kam',
    text: 'Nimani ko‘rsatay?',
    options: ['Savdo', 'Xarajat', 'Sof foyda'],
  },
  {
    when: ['filial kop', 'filial kam'],
    may: 'eng qaysi barcha ishladi ishlayapti ishlaydi',
    text: 'Nima bo‘yicha?',
    options: ['Savdo', 'Sof foyda', 'Xarajat'],
  },
  {
    when: ['pul ketdi', 'ketdi', 'pul toladi', 'toladi'],
    may: 'filial barcha nima qayer kim eng kop',
    text: 'Qaysi pul?',
    options: ['Xarajat', "Distribyutorlarga to'lov"],
    /** Both of the same days. */
    usual: 'bugun',
  },
  { when: ['naqd pul', 'naqd kassa'], may: 'pul kassa filial barcha', text: 'Qaysi pul?', options: ['Kassadagi pul', 'Naqd savdo'] },
  { when: ['pul', 'kassa'], may: 'filial barcha', text: 'Qaysi pul?', options: ['Kassadagi pul', 'Savdo'] },
] as const

/** The value of an option is a question in full. `named` are its days and branch. */
export function askBack(words: readonly string[], named: { period?: string; branch?: string }): AssistantAnswer | undefined {
  const found = UNCLEAR.find((one) => isAskedBy(words, one))
  const usual = found && 'usual' in found ? found.usual : undefined
  const scope = [named.period ?? usual, named.branch].filter(Boolean).join(' ')
  return (
    found &&
    offer(
      found.text,
      found.options
        .filter((label) => !named.branch || label !== 'Distribyutorlar qarzi')
        .map((label) => ({ value: questionValue(`${scope} ${label}`), label })),
    )
  )
}

/** Who names nothing but a time or a branch chooses what to see of it. */
export function offerFigures(named: string): AssistantAnswer {
  const scope = named || 'Barcha filiallar'
  const options = ['Savdo', 'Xarajat', 'Sof foyda'].map((label) => ({ value: questionValue(`${scope} ${label}`), label }))
  return offer(`${scope}: nimani ko‘rsatay?`, options)
}

const QUESTION = 'savol:'

/** An option that stands for a question: pressing it asks it. `meant`: the id of the one whom it names, who may have namesakes. */
export const questionValue = (question: string, meant = ''): string => `${QUESTION}${capitalized(question.trim())}\n${meant}`

export function questionOf(reply: string): { question: string; meant: string } | undefined {
  const [question = '', meant = ''] = reply.slice(QUESTION.length).split('\n')
  return reply.startsWith(QUESTION) ? { question, meant } : undefined
}

/** Asks which of the options is meant. They come back with the next turn, for `readChoice`. */
export const offer = (text: string, options: AskOption[]): AssistantAnswer => ({
  status: 'ask',
  ask: { text, options },
  state: { offered: options },
})

const ORDINALS = ['birinchi', 'ikkinchi', 'uchinchi', 'tortinchi', 'beshinchi']

/** "2", "2-chisi" or "ikkinchisi": the place in a list; 0 when the text names none. */
export function placeIn(text: string): number {
  const said = wordsOf(text).join('')
  const [, digits] = /^(\d+)(?:i?n?chi(?:si)?)?$/.exec(said) ?? []
  return digits ? Number(digits) : ORDINALS.findIndex((ordinal) => isFormOf(said, ordinal)) + 1
}

/** Presses one of the options that were offered: by its place, or by words that it alone shows, such as "Chilonzordagi". */
export function readChoice({ text = '', state }: AssistantRequest): string {
  const { offered } = (state ?? {}) as { offered?: unknown }
  const options = Array.isArray(offered) ? offered.map((option) => textsOf(option, 'value', 'label', 'hint')) : []
  const [named, ...others] = options.filter(({ label, hint }) => isCalled(wordsOf(text), wordsOf(`${label} ${hint}`)))
  return (options[placeIn(text) - 1] ?? (others.length === 0 ? named : undefined))?.value ?? ''
}
