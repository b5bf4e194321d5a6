import type { AnswerData } from '#/assistant/assistantAnswer'
import type { Period } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'

/** What the question is about, besides its subject. */
export type Asked = { period: Period; branch?: Branch }

/**
 * A question that the assistant can answer with figures. To teach it another one, add a rule to the file of its area: the words of `when`
 * must all be there, those of `may` can be, and with any other word the question is not this one.
 */
export type Rule = {
  /** How the answer names the subject, and a question that asks for it. */
  name: string
  asks: string
  /** Each word a stem, "a|b" for either of them. Endings don't matter, nor the order. */
  when: string
  may?: string
  /** Words that turn the meaning around: "Mijozlarga qarzimiz" is not what the clients owe. */
  not?: string
  /** The phrases that the director has assigned to this area ask for it, too. */
  intent?: string
  /** Which days it knows. Without it: how things stand now. */
  days?: 'one' | 'any'
  /** It can answer for one branch. */
  byBranch?: true
  /** Nothing when there is not a single record. */
  answer(pharmacy: Pharmacy, asked: Asked): Promise<AnswerData | undefined>
}
