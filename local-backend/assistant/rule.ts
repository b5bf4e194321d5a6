import type { AnswerData } from '#/assistant/assistantAnswer'
import type { Meaning } from './dictionary.ts'
import type { Period } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'
import { meaningOf } from './words.ts'

/** What the question is about, besides its subject. */
export type Asked = {
  period: Period
  branch?: Branch
  /** Which branch it is, or how it is with each of them. */
  isByBranch?: boolean
  /** How it was on each of the days that are over. */
  isByDay?: boolean
  /** Which of the branches is the first or the last. */
  ranksBranches?: boolean
  /** One type of expenses. */
  expenseType?: string
  /** Words of their notes: "internet". */
  purpose?: readonly string[]
}

/**
 * A question that the assistant can answer with figures. To teach it another one, add a rule to the file of its area: all words of one
 * `when` must be there, those of `may` can be, and with any other word the question is not this one. The words are those of the dictionary.
 */
export type Rule = {
  /** How the answer names the subject, and a question that asks for it. */
  name: string
  asks: string
  when: readonly string[]
  may?: string
  /** It tells what has come in on some days, and neither what lies there now nor what the business has paid. */
  isIncome?: true
  /** The phrases that the director has assigned to this area ask for it, too. */
  intent?: string
  /** What is paid once a month: without a time, "today" would say that it was not. */
  isMonthly?: true
  /** Which days it knows. Without it: how things stand now. */
  days?: 'one' | 'any'
  /** Tomorrow is settled already. */
  knowsFuture?: true
  /** It can answer for one branch. */
  byBranch?: true
  /** It can tell of each day. */
  byDay?: true
  /** What its items are, for those who ask how many there are. */
  counted?: string
  /** Its items are sorted, so that it can tell which is the first and the last. */
  isRanking?: true
  /** Nothing when there is not a single record. */
  answer(pharmacy: Pharmacy, asked: Asked): Promise<AnswerData | undefined>
}

const RANKS = 'eng kop kam qaysi filial'

/** Whether the words ask for this and for nothing else. */
export function isAskedBy(
  words: readonly string[],
  { when, may = '', counted, isRanking, byDay }: Pick<Rule, 'when' | 'may' | 'counted' | 'isRanking' | 'byDay'>,
) {
  const meanings = words.map(meaningOf)
  const isAmount = meanings.includes('pul') // "necha pul"
  const also = [
    ...['filler', 'greeting', 'thanks', 'qancha'],
    ...may.split(' '),
    ...(counted || isAmount ? ['nechta'] : []),
    ...(isRanking ? RANKS.split(' ') : []),
    ...(byDay ? ['kunbay', 'ortacha'] : []),
  ]
  return when.some((needed) => {
    const must = needed.split(' ')
    const isKnown = (meaning?: Meaning) => meaning !== undefined && (must.includes(meaning) || also.includes(meaning))
    return must.every((one) => meanings.includes(one as Meaning)) && meanings.every(isKnown)
  })
}
