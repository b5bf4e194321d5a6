import type { AnswerData, AssistantAnswer } from '#/assistant/assistantAnswer'
import type { DayKey } from '#/core/days'
import { sumMoney } from '#/core/money'
import { fmtSom } from '#/core/numberFormat'
import { answerWith, NO_RECORDS } from './answerParts.ts'
import { offer, questionValue } from './askBack.ts'
import { isFormOfName, takeName } from './names.ts'
import {
  isJoin,
  isOneDay,
  isTime,
  isToday,
  KNOWN_TIMES,
  lastDays,
  monthBefore,
  monthOfToday,
  type Period,
  takeComparison,
  takePeriod,
  todayOf,
} from './periods.ts'
import { type Branch, type Pharmacy, WAGES } from './pharmacy.ts'
import { refuseWith } from './refusal.ts'
import { type Asked, isAskedBy, type Rule } from './rule.ts'
import { RULES } from './rules.ts'
import { capitalized, datesOf, timeText } from './texts.ts'
import { KNOWN, meaningOf, takePhrase, without, withoutFillers, wordsOf } from './words.ts'

/**
 * The branch that the words name, and the words without it. The longest name wins, and an open branch over a closed namesake. Which of two
 * open ones is meant nobody can tell: their name stays over.
 */
export function takeBranch(words: readonly string[], { branches }: Pharmacy): { branch?: Branch; rest: string[] } {
  const byLength = branches
    .map((branch) => ({ branch, name: wordsOf(branch.nom) }))
    .sort((a, b) => b.name.join().length - a.name.join().length || Number(b.branch.isOpen) - Number(a.branch.isOpen))
  // "Chilonzor apteka" is its branch, too.
  const said = words.map((word) => (meaningOf(word) === 'filial' ? 'filial' : word))
  const isUnclear = (name: string[]) => byLength.filter((other) => `${other.name}` === `${name}` && other.branch.isOpen).length > 1
  for (const { branch, name } of byLength) {
    const rest =
      name.length > 0 &&
      !isUnclear(name) &&
      (takeName(said, [...name, 'filial']) ?? takeName(words, name) ?? takeName(words, [name.join('')]))
    if (rest) return { branch, rest }
  }
  return { rest: [...words] }
}

/** "Ulug'bek filiali": the open branches of whose name the words are a part. Where people are asked for, it may be a person without "filial". */
function takePartOfBranch(words: readonly string[], { branches }: Pharmacy): { found: Branch[]; rest: string[] } {
  const asksForPeople = words.some((word) => PERSONAL.includes(meaningOf(word) ?? ''))
  for (const [index, word] of words.entries()) {
    const isBeforeBranch = meaningOf(words[index + 1] ?? '') === 'filial'
    if (meaningOf(word) || isTime(word) || (asksForPeople && !isBeforeBranch)) continue
    const found = branches.filter(({ nom, isOpen }) => isOpen && wordsOf(nom).some((own) => isFormOfName(word, own)))
    if (found.length > 0) return { found, rest: words.toSpliced(index, isBeforeBranch ? 2 : 1) }
  }
  return { found: [], rest: [...words] }
}

const PERSONAL: readonly string[] = ['qarz', 'qarzdor', 'qarzimiz', 'keldi', 'kelmadi', 'kech', 'davomat', 'ish', 'ishladi', 'ishlayapti']

/** "barcha filiallarda", "har bir filialda" */
const takeEverywhere = (words: readonly string[]) => takePhrase(words, 'barcha filial') ?? takePhrase(words, 'har bir filial')

/** "boshqa filiallarda", "boshqa nimaga": the type "Boshqa" stands alone or before its expenses. */
function isOthers(words: readonly string[], name: readonly string[]): boolean {
  const next = words[words.indexOf('boshqa') + 1]
  return name.join() === 'boshqa' && words.includes('boshqa') && next !== undefined && meaningOf(next) !== 'xarajat'
}

/** "transportga qancha ketdi" is a question about expenses, and so is "ijara o'tgan oy". */
function takeExpenseType(words: readonly string[], { expenseTypes }: Pharmacy): { expenseType?: string; rest: string[] } {
  const isSpent = (word: string) => ['xarajat', 'ketdi', 'toladi'].includes(meaningOf(word) ?? '')
  for (const expenseType of expenseTypes) {
    const name = wordsOf(expenseType)
    if (isOthers(words, name)) continue
    const rest = takeName(words, [...name, 'puli'])?.concat('xarajat') ?? takeName(words, name)
    if (rest?.some(isSpent) || (rest && expenseType !== WAGES && without(withoutFillers(rest), 'pul nechta').length === 0))
      return { expenseType, rest: ['xarajat', ...rest.filter((word) => !isSpent(word))] }
  }
  return { rest: [...words] }
}

/** A phrase that the director has taught: as words, and the area that it asks for. */
export type Phrase = { words: readonly string[]; intent: string }

/** What a question asks for. Without a rule it names a time or a branch alone, and goes on with the question before it. */
export type Reading = Partial<Asked> & {
  rule?: Rule
  /** Several branches have the name: the director chooses. */
  unclear?: readonly Branch[]
  isEverywhere?: boolean
  /** "Sergeli va Yunusobod": the second one. */
  beside?: Branch
  /** An earlier time, which stands beside the first. */
  versus?: Period
  /** How many there are, or which is the first or the last of them. */
  wants?: 'count' | 'most' | 'least'
  /** "eng ko'p", "qaysi ... kam" */
  isRanked?: boolean
  /** "o'rtacha": what a day brings. */
  isAverage?: boolean
  asksWhether?: boolean
}

/** "Kartaga qancha o'tkazdik", "naqd qancha berildi" */
const PAYS = /^(?:otkaz|ber(?:di|gan|il|yap)|tola(?:di[km]|(?:gan|yap)m))/
/** "Clickda qancha pul bor" */
const isThere = (word: string) => /^bor(?:mi)?$/.test(word)
/** "to'landimi" */
export const asksWhether = (word: string) => /(?:di|gan)\p{L}*mi$/u.test(word)

/** "kecha terminal bilan naqd farqi" sets no two times side by side. */
const comparesWays = (words: readonly string[]) =>
  words.some((word) => /^(?:farq|solishtir|taqqosla)/.test(word)) &&
  new Set(words.map(meaningOf).filter((one) => WAYS.includes(one ?? ''))).size > 1
const WAYS: readonly string[] = ['naqd', 'terminal', 'humo', 'uzkard', 'click']

/** "dekabr foydasi Chilonzor va Sergeli solishtir" sets the branches side by side, and no times. */
function comparesBranches(words: readonly string[], pharmacy: Pharmacy): boolean {
  const { branch, rest } = takeBranch(words, pharmacy)
  return branch !== undefined && takeBranch(rest, pharmacy).branch !== undefined
}

export function readQuestion(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): Reading | undefined {
  const compared = comparesWays(words) || comparesBranches(words, pharmacy) ? undefined : takeComparison(words, pharmacy.today)
  const { period, rest: withoutDays } = compared ?? takePeriod(words, pharmacy.today)
  const first = takeBranch(withoutDays, pharmacy)
  const second = first.branch ? takeBranch(first.rest, pharmacy) : first
  const beside = first.branch && second.branch
  const named = beside ? { branch: first.branch, rest: second.rest.filter((word) => !isJoin(word)) } : first
  const part = named.branch ? { found: [], rest: named.rest } : takePartOfBranch(named.rest, pharmacy)
  const branch = named.branch ?? (part.found.length === 1 ? part.found[0] : undefined)
  const unclear = part.found.length > 1 ? part.found : undefined
  const elsewhere = takeEverywhere(part.rest)
  const { expenseType, rest } = takeExpenseType(elsewhere ?? part.rest, pharmacy)

  const has = (meaning: string) => rest.some((word) => meaningOf(word) === meaning)
  const isEverywhere = elsewhere !== undefined || has('barcha')
  const scope: Reading = { period, versus: compared?.versus, branch, beside, unclear, isEverywhere }
  const taught = findTaught(words, pharmacy, phrases)
  if (taught) return { ...scope, rule: taught }

  const isNoIncome =
    rest.some((word) => PAYS.test(word)) ||
    (has('pul') && !has('tushdi') && !has('keldi') && !has('savdo') && (!period || words.some(isThere)))
  const rule = RULES.find((one) => isAskedBy(rest, one) && !(one.isIncome && isNoIncome))
  if (rule) {
    const isRanked = has('eng') || (has('qaysi') && (has('kop') || has('kam')))
    const wants = wantsOf(rule, has) ?? (rule.isRanking && isRanked ? 'most' : undefined)
    const dimension = { isByDay: has('kunbay'), isAverage: has('ortacha'), isByBranch: has('filial') || elsewhere !== undefined }
    return {
      ...scope,
      ...dimension,
      rule,
      expenseType,
      wants,
      isRanked,
      asksWhether: words.some(asksWhether),
    }
  }
  const isRank = has('eng') || has('filial') // "yaxshi" alone is praise
  const wants = isRank ? (has('kam') ? 'least' : has('kop') ? 'most' : undefined) : undefined
  const isScopeAlone = (period || branch || unclear || isEverywhere || wants) && isNothingAsked(rest, wants && 'eng kop kam qaysi filial')
  return isScopeAlone ? { ...scope, wants, isByBranch: has('filial') } : undefined
}

const isNothingAsked = (words: readonly string[], besides = '') => without(withoutFillers(words), `barcha ${besides}`).length === 0

function wantsOf({ counted, isRanking }: Rule, has: (meaning: string) => boolean): Reading['wants'] {
  if (counted && has('nechta') && !has('pul')) return 'count' // "necha pul" is an amount
  if (!isRanking) return undefined
  return has('kam') ? 'least' : has('kop') || has('qaysi') ? 'most' : undefined
}

/** The longest phrase decides, whatever it says. Days and branch may stand beside it or within, and nothing else. */
function findTaught(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): Rule | undefined {
  const withoutScope = (all: readonly string[]) => takeBranch(takePeriod(all, pharmacy.today).rest, pharmacy).rest
  const phrase = phrases.find(({ words: taught }) => {
    const left = takeName(words, taught)
    return left && withoutFillers(withoutScope(left)).length === 0
  })
  return phrase && RULES.find(({ intent }) => intent === phrase.intent)
}

/** What joins times, repeats or counts them: "bugun va kecha", "har hafta", "3 yil". */
const BESIDE_TIMES = /^(?:va|bilan|beri|buyon|har|\d.*)$/

/** Whether only the time is one that the assistant does not know. */
export function namesOtherTime(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): boolean {
  const { period, rest } = takePeriod(words, pharmacy.today)
  const others = rest.filter((word) => !isTime(word) && !BESIDE_TIMES.test(word))
  const isNamed = rest.some((word) => isTime(word) || (period && /^\D/.test(word) && BESIDE_TIMES.test(word)))
  return isNamed && readQuestion(others, pharmacy, phrases)?.rule !== undefined
}

/** What the known words of a question ask for: "sergelida nega savdo kam" has "Sergeli savdo" in it. */
export function nearestQuestion(words: readonly string[], pharmacy: Pharmacy, phrases: readonly Phrase[]): string | undefined {
  const { period, rest } = takePeriod(words, pharmacy.today)
  const { branch, rest: others } = takeBranch(rest, pharmacy)
  const known = others.filter((word) => !['other', undefined].includes(meaningOf(word)))
  const reading = readQuestion(known, pharmacy, phrases)
  if (!reading?.rule) return undefined
  const { rule } = reading
  const isPast = period && period.days.from <= pharmacy.today
  return inFull({ rule, period: rule.days && isPast ? period : undefined, branch: rule.byBranch && branch })
}

export const OTHER_TIME: AssistantAnswer = {
  status: 'error',
  message: `Bu vaqt uchun javob bera olmayman. Biladiganlarim: ${KNOWN_TIMES}.`,
}

/** "Kecha-chi?", "xodimlarniki", and "foydasi qancha" or "ijarasi": whose it is was said before. */
export function isFollowUp(words: readonly string[], { expenseTypes }: Pharmacy): boolean {
  const last = words.at(-1) ?? ''
  const [subject = '', ...others] = without(withoutFillers(words), 'sof')
  const stems = [...KNOWN.map(({ stem }) => stem), ...expenseTypes.map((type) => wordsOf(type).join(' '))]
  const isOfSomething = stems.some((stem) => subject.startsWith(stem) && /^s?i(?:ni|mi)?$/.test(subject.slice(stem.length)))
  return (
    last.endsWith('niki') ||
    (last.endsWith('chi') && !KNOWN.some(({ stem, meaning }) => stem === last && meaning !== 'filler')) ||
    (isOfSomething && others.length === 0)
  )
}

/** "Kecha-chi?" after "Chilonzor savdosi" asks for the sales of Chilonzor yesterday, and "foyda-chi?" for its profit. */
export function goOn({ rule = undefined, period, branch, isEverywhere, ...others }: Reading, before: Reading | undefined): Reading {
  const subject = rule ?? before?.rule
  const isRanking = others.wants === 'most' || others.wants === 'least' // of all branches
  return {
    ...others,
    rule: subject,
    period: period ?? (subject?.days ? before?.period : undefined),
    branch: branch ?? (isEverywhere || isRanking || !subject?.byBranch ? undefined : before?.branch),
    expenseType: others.expenseType ?? (rule ? undefined : before?.expenseType),
  }
}

/** The same question in full, for those that follow. */
export const inFull = ({ rule, period, versus, branch, beside, expenseType, purpose }: Reading): string =>
  capitalized(
    [period?.name, versus && `va ${versus.name}`, branch?.nom, beside && `va ${beside.nom}`, expenseType, ...(purpose ?? []), rule?.asks]
      .filter(Boolean)
      .join(' '),
  )

const ranksBranches = ({ isByBranch, wants }: Reading) => isByBranch && (wants === 'most' || wants === 'least')

/** A figure of other days, or of all branches, is none for the one that was asked for. What can be asked instead stands ready. */
function refuseScope(rule: Rule, reading: Reading, { today }: Pharmacy): AssistantAnswer | undefined {
  const { name, days, byBranch, knowsFuture } = rule
  const { period, branch } = reading
  const instead = (title: string, example: Reading) => refuseWith(title, wordsOf(name), inFull({ ...example, rule }))
  if ((branch || ranksBranches(reading)) && !byBranch) return instead(`${name} filiallar bo'yicha yuritilmaydi.`, { period })
  if (!period || isToday(period, today)) return undefined
  if (!days) return instead(`${name}: faqat hozirgi holatni bilaman.`, { branch })
  if (period.days.from > today && !knowsFuture) return OTHER_TIME
  return days === 'one' && !isOneDay(period) ? instead(`${name}: faqat bir kun uchun javob bera olaman.`, { branch }) : undefined
}

const askBranch = (reading: Reading, branches: readonly Branch[]): AssistantAnswer =>
  offer(
    'Qaysi filial?',
    branches.map((branch) => ({ value: questionValue(inFull({ ...reading, branch })), label: branch.nom })),
  )

/** Without a time. A day or a month that is not over has no first and no last: not everybody has entered his part of it. */
function usualPeriod({ rule, isRanked, isByDay, isAverage, expenseType, purpose }: Reading, today: DayKey): Period {
  if (rule?.days === 'any' && (isRanked || isByDay || isAverage)) return lastDays(today, 30)
  return rule?.isMonthly || expenseType || purpose ? monthOfToday(today) : todayOf(today)
}

/** Nothing when the question has no subject. */
export async function answerReading(pharmacy: Pharmacy, reading: Reading): Promise<AssistantAnswer | undefined> {
  const { rule, versus, branch, beside, unclear, wants, isByBranch, isByDay, isAverage, asksWhether, expenseType, purpose } = reading
  if (!rule) return undefined
  if (branch && beside && rule.byBranch) return answerBeside(pharmacy, reading, [branch, beside])
  const usual = reading.period ?? usualPeriod(reading, pharmacy.today)
  if (unclear) return askBranch(reading, unclear)
  const refusal = refuseScope(rule, reading, pharmacy)
  if (refusal) return refusal
  const answer = (days: Period) =>
    rule.answer(pharmacy, {
      period: days,
      branch,
      isByDay: isByDay || isAverage,
      isByBranch: isByBranch && wants !== 'count',
      ranksBranches: ranksBranches(reading),
      expenseType,
      purpose,
    })
  // A month that has just begun may have nothing yet.
  const isTooNew = !reading.period && !asksWhether && usual.name === 'shu oy' && !(await answer(usual))
  const period = isTooNew ? monthBefore(pharmacy.today) : usual
  const found = await answer(period)
  const data = versus ? compare(pharmacy.today, [period, found], [versus, await answer(versus)]) : isAverage ? averageOf(found) : found
  // "bugungi nasiya" is told what is owed in all.
  const time = rule.days ? [period, versus].flatMap((one) => (one ? timeText(one) : [])).join(' va ') : reading.period && 'hozir jami'
  const place = rule.byBranch && (branch?.nom ?? 'barcha filiallar')
  const subject = wants === 'count' && rule.counted ? `${rule.counted} soni` : rule.name
  const part = expenseType ?? purpose?.join(' ')
  const understood = [part ? `${subject}: ${part}` : subject, time, place].filter(Boolean).join(', ')
  return answerWith(understood, data && !versus ? tell(data, rule, wants, period) : data)
}

/** Two branches side by side, each with its own figure. */
async function answerBeside(pharmacy: Pharmacy, reading: Reading, branches: readonly Branch[]): Promise<AssistantAnswer | undefined> {
  const period = reading.period ?? usualPeriod(reading, pharmacy.today) // the same for both
  const answers = await Promise.all(branches.map((branch) => answerReading(pharmacy, { ...reading, period, branch, beside: undefined })))
  const refusal = answers.find((answer) => answer?.status !== 'ok' && answer?.status !== 'empty')
  if (refusal) return refusal
  const names = branches.map(({ nom }) => nom).join(' va ')
  const understood = (answers[0]?.understood ?? '').replace(branches[0]?.nom ?? '', names)
  const total = answers.find((answer) => answer?.data?.total)?.data?.total
  if (!total) return answerWith(understood, undefined)
  const items = branches.map(({ nom }, index) => {
    const value = answers[index]?.data?.total?.value
    return { label: nom, value: value ?? 0, note: value === undefined ? NO_RECORDS : undefined }
  })
  const sum = { ...total, value: sumMoney(items.map(({ value }) => value)) }
  const warnings = answers.flatMap((answer) => answer?.data?.warnings ?? [])
  return answerWith(understood, { type: 'list', title: `${total.label}: ${names}`, total: sum, items, warnings })
}

/** Two times side by side. */
function compare(
  today: string,
  [period, now]: [Period, AnswerData | undefined],
  [earlier, before]: [Period, AnswerData | undefined],
): AnswerData | undefined {
  const total = (now ?? before)?.total
  if (!total) return undefined
  const [value, other] = [now?.total?.value ?? 0, before?.total?.value ?? 0]
  const difference = sumMoney([value, -other])
  return {
    type: 'list',
    title: `${total.label}: ${period.name} va ${earlier.name}`,
    total: { ...total, label: capitalized(period.name), value },
    stats: [{ label: 'Farq', value: difference, tone: difference < 0 ? 'danger' : 'success' }],
    items: [
      { label: capitalized(period.name), value, note: datesOf(period) },
      { label: capitalized(earlier.name), value: other, note: datesOf(earlier) },
    ],
    summary: period.days.to >= today && !isOneDay(period) ? `${capitalized(period.name)} hali tugamagan.` : undefined,
    warnings: now?.warnings,
  }
}

/** What one of the days brought. */
function averageOf(days: AnswerData | undefined): AnswerData | undefined {
  const count = days?.items?.length
  if (!days?.total || !count) return undefined
  const total = { ...days.total, label: "Kuniga o'rtacha", value: Math.round(days.total.value / count) }
  return {
    type: days.type,
    title: `${days.title}: kuniga o'rtacha`,
    total,
    summary: `${days.total.label}: ${fmtSom(days.total.value)}, ${count} kunda.`,
  }
}

/** How many there are, or which is the first of them, where the director looks first. */
function tell(data: AnswerData, { counted }: Rule, wants: Reading['wants'], period: Period): AnswerData {
  const { items = [], title } = data
  if (wants === 'count' && counted) {
    const owing = items.filter(({ value }) => value > 0)
    const names = owing.map(({ label }) => label).join(', ')
    return { type: 'count', title: `${counted} soni`, total: { label: counted, value: owing.length, currency: 'ta' }, summary: names }
  }
  const sorted = items.toSorted((a, b) => b.value - a.value)
  const first = wants === 'least' ? sorted.at(-1) : sorted[0]
  const equal = sorted.filter(({ value }) => value === first?.value)
  // Who has not entered this day's sale yet is missing among them.
  const isOpen = wants === 'least' && isOneDay(period) && data.warnings?.length
  return wants && equal.length < items.length && !isOpen
    ? { ...data, title: `${title}. ${wants === 'least' ? 'Eng kam' : "Eng ko'p"}: ${equal.map(({ label }) => label).join(', ')}` }
    : data
}
