import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { isOneDay, isToday, namesOtherTime, type Period, takePeriod, todayOf } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'
import type { Rule } from './rule.ts'
import { RULES } from './rules.ts'
import { capitalized, daysText } from './texts.ts'
import { takeAll, takePhrase, without, withoutFillers, wordsOf } from './words.ts'

/**
 * The branch that the words name, and the words without it. The longest name wins, and an open branch over a closed namesake. Which of two
 * open ones is meant nobody can tell: their name stays over.
 */
export function takeBranch(words: readonly string[], { branches }: Pharmacy): { branch?: Branch; rest: string[] } {
  const byLength = branches
    .map((branch) => ({ branch, phrase: wordsOf(branch.nom).join(' ') }))
    .sort((a, b) => b.phrase.length - a.phrase.length || Number(b.branch.isOpen) - Number(a.branch.isOpen))
  const isUnclear = (phrase: string) => byLength.filter((other) => other.phrase === phrase && other.branch.isOpen).length > 1
  for (const { branch, phrase } of byLength) {
    const rest = phrase && !isUnclear(phrase) && (takePhrase(words, `${phrase} filial`) ?? takePhrase(words, phrase))
    if (rest) return { branch, rest }
  }
  return { rest: [...words] }
}

/** A phrase that the director has taught: as words, and the area that it asks for. */
export type Phrase = { words: string; intent: string }

/** What a question asks for. Without a rule it names a time or a branch alone, and goes on with the question before it. */
export type Reading = { rule?: Rule; period?: Period; branch?: Branch }

export function readQuestion(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): Reading | undefined {
  const { period, rest: withoutDays } = takePeriod(words, pharmacy.today)
  const { branch, rest } = takeBranch(withoutDays, pharmacy)
  const rule = findTaught(words, pharmacy, phrases) ?? findRule(rest)
  return rule || ((period || branch) && withoutFillers(rest).length === 0) ? { rule, period, branch } : undefined
}

const findRule = (words: readonly string[]): Rule | undefined =>
  RULES.find(({ when, may = '', not = '' }) => {
    const rest = without(words, not).length === words.length && takeAll(words, when)
    return rest && without(withoutFillers(rest), may).length === 0
  })

/** The longest phrase decides. Days and branch may stand beside it or within, but none that the assistant does not know. */
function findTaught(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): Rule | undefined {
  const withoutScope = (all: readonly string[]) => takeBranch(takePeriod(all, pharmacy.today).rest, pharmacy).rest
  if (namesOtherTime(withoutScope(words))) return undefined
  const phrase = phrases.find((one) => {
    const left = takePhrase(words, one.words)
    return left && withoutFillers(withoutScope(left)).length === 0
  })
  return phrase && RULES.find(({ intent }) => intent === phrase.intent)
}

/** A figure of other days, or of all branches, is none for the one that was asked for. */
function canAnswer({ days, byBranch }: Rule, { period, branch }: Reading, { today }: Pharmacy): boolean {
  if (branch && !byBranch) return false
  return !period || isToday(period, today) || days === 'any' || (days === 'one' && isOneDay(period))
}

/** "Kecha-chi?" after "Chilonzor savdosi" asks for the sales of Chilonzor yesterday. */
export const goOn = ({ period, branch }: Reading, before: Reading | undefined): Reading => ({
  rule: before?.rule,
  period: period ?? before?.period,
  branch: branch ?? before?.branch,
})

/** The same question in full, for those that follow. */
export const inFull = ({ rule, period, branch }: Reading): string =>
  capitalized([period?.name, branch?.nom, rule?.asks].filter(Boolean).join(' '))

/** Nothing when the area does not know these days, or no single branch. */
export async function answerReading(pharmacy: Pharmacy, reading: Reading): Promise<AssistantAnswer | undefined> {
  const { rule, period = todayOf(pharmacy.today), branch } = reading
  if (!rule || !canAnswer(rule, reading, pharmacy)) return undefined
  const data = await rule.answer(pharmacy, { period, branch })
  const time = rule.days && `${period.name} (${daysText(period)})`
  const place = rule.byBranch && (branch?.nom ?? 'barcha filiallar')
  const understood = [rule.name, time, place].filter(Boolean).join(', ')
  return data ? { status: 'ok', understood, data } : { status: 'empty', understood, message: "Hali yozuv yo'q" }
}
