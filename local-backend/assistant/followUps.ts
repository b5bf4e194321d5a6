import { WAGE } from './paidTo.ts'
import { isTime, takePeriod } from './periods.ts'
import type { Pharmacy } from './pharmacy.ts'
import { type Reading, takeBranch } from './question.ts'
import { meaningOf, withoutFillers, wordsOf } from './words.ts'

/* What a question leaves out because the one before has said it. `before` are the words of that one. */

/** What somebody has, gets or did. */
const HIS =
  /^(?:oyligi|maoshi|qarzi|tolov(?:lar)?i|telefoni|raqami|nomeri|(?:qachon )?(?:toladik|berdik)|(?:necha )?(?:kel|ket|kechik)(?:di|madi)(?:mi)?$)/
const HE = /^(?:u|uni|uning|unga|undan)$/

/** "oylik" may also be a month. */
const withoutWage = (words: readonly string[]) => words.filter((word) => !WAGE.test(word))

/** "Oyligi qancha" and "kecha keldimi" after a question that names somebody. */
export function completeWith(before: readonly string[], words: readonly string[], today: string): string[] | undefined {
  const { rest } = takePeriod(withoutWage(before), today)
  const named = rest.filter((word) => !meaningOf(word) && !isTime(word))
  const others = words.filter((word) => !HE.test(word))
  const isHis = others.length < words.length || HIS.test(withoutFillers(takePeriod(words, today).rest).join(' '))
  return named.length > 0 && isHis ? [...named, ...others] : undefined
}

/** "Xodimlar" after a question about debts asks for theirs. */
export const namesDebtors = (words: readonly string[], before: readonly string[]) =>
  words.length === 1 &&
  ['mijoz', 'xodim', 'distribyutor'].includes(meaningOf(words[0] ?? '') ?? '') &&
  before.some((word) => ['qarz', 'qarzdor', 'qarzimiz'].includes(meaningOf(word) ?? ''))

/** The question before, of other days or of another branch. */
export function withScope(pharmacy: Pharmacy, before: readonly string[], { period, branch }: Reading): string[] {
  const { period: earlier, rest } = takePeriod(before, pharmacy.today)
  const { branch: former, rest: others } = takeBranch(rest, pharmacy)
  return [...wordsOf((period ?? earlier)?.name ?? ''), ...wordsOf((branch ?? former)?.nom ?? ''), ...others]
}

/** The words with what the question before asked of others, and its days. */
export function withSubject(words: readonly string[], before: readonly string[], today: string): readonly string[] {
  const said = before.find((word) => SUBJECTS.includes(meaningOf(word) ?? '') || WAGE.test(word))
  if (!said) return words
  // Who is "qarzdor" was asked of those before.
  const subject = ['qarzdor', 'qarzimiz'].includes(meaningOf(said) ?? '') ? 'qarz' : said
  const { period } = takePeriod(words, today).period ? {} : takePeriod(withoutWage(before), today)
  const own = words.filter((word) => word !== 'chi').map((word) => word.replace(/chi$/, ''))
  return [...wordsOf(period?.name ?? ''), ...own, subject]
}

/** What can be asked of several people or groups. */
const SUBJECTS: readonly string[] = ['qarz', 'qarzdor', 'qarzimiz', 'keldi', 'kelmadi', 'kech', 'davomat', 'xarajat', 'ketdi', 'toladi']
