import {
  addDays,
  type DateRange,
  type DayKey,
  daysBetween,
  formatDateDmy,
  isValidIsoDate,
  joinDays,
  parseYmd,
  periodStart,
} from '#/core/days'
import { datesOf } from './texts.ts'

/** The days of a question, and how an answer names them. The name says the same days when it stands in a question. */
export type Period = { name: string; days: DateRange }

/** What somebody reads who has named another time. */
export const KNOWN_TIMES =
  "bugun, kecha, shu hafta, o'tgan hafta, oxirgi 30 kun, shu oy, o'tgan oy, oy nomi (noyabr), sana (30-dekabr), hafta kuni (dushanba), kunlar (1-10 yanvar), shu yil, o'tgan yil"

/** All of whole words, without apostrophes. "kechadan" and "kechagacha" are more days than yesterday. */
const ENDINGS = 'gi|ki|da|ni|ning|si|i|chi|mi|lik'
const END = `(?:${ENDINGS})*`
const THIS = '(?:shu|bu|joriy)'
const PAST = '(?:[ou]t[gk]an|oldingi|avvalgi)'
const LAST = '(?:oxirgi|ohirgi|songgi)'
const MONTHS = ['yanvar', 'fevral', 'mart', 'aprel', 'may', 'iyun', 'iyul', 'avgust', 'senty?abr', 'okty?abr', 'noyabr', 'dekabr']
const MONTH = `(${MONTHS.join('|')})${END}(?: oy(?!lik)${END})?`
const YEAR = `(\\d{4})(?: yil${END})?`

/** "oylik qancha berildi" asks for the wages. */
const PAID = '.* (?:ber|beril|tola|tolan)(?:di|gan)'

type Time = { says: string; period(today: DayKey, parts: readonly string[]): Period | undefined }

const oneDay = (name: string, day: DayKey): Period => ({ name, days: { from: day, to: day } })

const NAME = `(${MONTHS.join('|')})`
const COUNTS = ['bir', 'ikki', 'uch', 'tort', 'besh', 'olti', 'yetti', 'sakkiz', 'toqqiz', 'on']
const COUNT = `([1-9]\\d{0,2}|${COUNTS.join('|')})`
const countOf = (said = '') => COUNTS.indexOf(said) + 1 || Number(said)
export const lastDays = (today: DayKey, count: number): Period => ({
  name: `oxirgi ${count} kun`,
  days: { from: addDays(today, 1 - count), to: today },
})

/** "5-12 yanvar", and its name in an answer. */
function span(first?: Period, last?: Period): Period | undefined {
  if (!first || !last || first.days.from >= last.days.to) return undefined
  const days = { from: first.days.from, to: last.days.to }
  return { name: `${formatDateDmy(days.from)} — ${formatDateDmy(days.to)}`, days }
}

const WEEKDAYS = ['yakshanba', 'dushanba', 'seshanba', 'chorshanba', 'payshanba', 'juma', 'shanba']

/** The last such day before today; that of "o'tgan hafta" is one of its seven. */
function weekday(today: DayKey, name = '', ofLastWeek = false): Period {
  const since = ((parseYmd(today).getDay() - WEEKDAYS.indexOf(name) + 6) % 7) + 1
  const day = addDays(today, -since - (ofLastWeek && since < 7 ? 7 : 0))
  return oneDay(formatDateDmy(day), day)
}

/** The first that stands among the words counts. */
const TIMES: readonly Time[] = [
  {
    says: '(\\d\\d)\\.(\\d\\d)\\.(\\d{4}) (\\d\\d)\\.(\\d\\d)\\.(\\d{4})',
    period: (today, [d1, m1, y1, d2, m2, y2]) => span(dateOf(today, d1, m1, y1), dateOf(today, d2, m2, y2)),
  },
  {
    says: `(\\d\\d?) (?:dan )?(\\d\\d?) ${NAME}(?:gacha|${END})`,
    period: (today, [first, last, month]) => span(dateOf(today, first, numberOf(month)), dateOf(today, last, numberOf(month))),
  },
  {
    says: `(\\d\\d?) ${NAME}(?:dan)? (\\d\\d?) ${NAME}(?:gacha|${END})`,
    period: (today, [first, from, last, to]) => span(dateOf(today, first, numberOf(from)), dateOf(today, last, numberOf(to))),
  },
  {
    says: `(\\d\\d?) ${NAME}dan (?:beri|buyon|keyin|bugungacha|hozirgacha|shu kungacha)`,
    period: (today, [day, month]) => span(dateOf(today, day, numberOf(month)), oneDay('bugun', today)),
  },
  {
    says: `${NAME} boshidan(?: beri| buyon)?`,
    period: (today, [month]) => span(monthNamed(today, numberOf(month)), oneDay('bugun', today)) ?? oneDay('bugun', today),
  },
  { says: `(?:${LAST} )?${COUNT} [hx]afta${END}`, period: (today, [count]) => lastDays(today, 7 * countOf(count)) },
  { says: `${LAST} ${COUNT} oy${END}`, period: (today, [count]) => lastDays(today, 30 * countOf(count)) },
  { says: '(\\d{4}) (\\d\\d) (\\d\\d)', period: (today, [year, month, day]) => dateOf(today, day, month, year) },
  {
    says: '(\\d\\d?)\\.(\\d\\d)(?:\\.(\\d{4}))?(?! (?:ming|mln|million|mlrd|milliard))',
    period: (today, [day, month, year]) => dateOf(today, day, month, year),
  },
  {
    says: `(?:${YEAR} )?(\\d\\d?) (?:chi )?${MONTH}(?: kun${END})?(?: ${YEAR})?`,
    period: (today, [before, day, month, after]) => dateOf(today, day, numberOf(month), before ?? after),
  },
  { says: `${MONTH} (\\d\\d?)(?: (?:chi|si${END}|kun${END}))*`, period: (today, [month, day]) => dateOf(today, day, numberOf(month)) },
  {
    says: `${PAST} yil${END} ${MONTH}`,
    period: (today, [month]) => monthNamed(today, numberOf(month), `${Number(today.slice(0, 4)) - 1}`),
  },
  {
    says: `(?:${YEAR} )?${MONTH}(?: ${YEAR})?`,
    period: (today, [before, month, after]) => monthNamed(today, numberOf(month), before ?? after),
  },
  {
    says: `(\\d{4}) yil${END}`,
    period: (today, [year = '']) => (year <= today.slice(0, 4) ? { name: `${year}-yil`, days: yearOf(`${year}-01-01`) } : undefined),
  },
  { says: `(?!bir kun)(?:${LAST} )?${COUNT} kun${END}`, period: (today, [count]) => lastDays(today, countOf(count)) },
  { says: 'bir oylik', period: (today) => lastDays(today, 30) },
  { says: `bugun${END}(?: kun${END})?|segodnya|[hx]ozir${END}|${THIS} kun${END}|kunlik`, period: (today) => oneDay('bugun', today) },
  { says: `kecha(?!si)${END}(?: kun${END})?|vchera`, period: (today) => oneDay('kecha', addDays(today, -1)) },
  { says: `ertaga${END}|erta${END} kun${END}`, period: (today) => oneDay('ertaga', addDays(today, 1)) },
  {
    says: `(${PAST} [hx]afta${END} )?(?:${PAST} )?(${WEEKDAYS.join('|')})${END}(?: kun${END})?`,
    period: (today, [lastWeek, name]) => weekday(today, name, Boolean(lastWeek)),
  },
  {
    says: `${PAST} [hx]afta${END}`,
    period: (today) => ({ name: "o'tgan hafta", days: { from: addDays(today, -13), to: addDays(today, -7) } }),
  },
  // The last seven days, as on the director's home.
  {
    says: `(?:(?:${THIS}|${LAST}|${LAST} (?:bir|1)|bir) )?[hx]afta${END}`,
    period: (today) => ({ name: 'shu hafta', days: { from: addDays(today, -6), to: today } }),
  },
  {
    says: `(?:${THIS} )?oy boshidan(?: beri| buyon)?|${THIS} oy${END}|oylik(?!${PAID})`,
    period: (today) => ({ name: 'shu oy', days: monthOf(today) }),
  },
  {
    says: `${PAST} oy${END}`,
    period: (today) => monthBefore(today),
  },
  {
    says: `(?:${THIS} )?yil boshidan(?: beri| buyon)?|${THIS} yil${END}|yillik`,
    period: (today) => ({ name: 'shu yil', days: yearOf(today) }),
  },
  {
    says: `${PAST} yil${END}`,
    period: (today) => ({ name: "o'tgan yil", days: yearOf(addDays(periodStart('year', today), -1)) }),
  },
]

/** "noyabr" as its number, with two digits. */
const numberOf = (month = '') => String(MONTHS.findIndex((name) => new RegExp(`^${name}$`).test(month)) + 1).padStart(2, '0')

/** Without a year it is the last such day, or the last such month that has begun. */
function dateOf(today: DayKey, day = '', month = '', year?: string): Period | undefined {
  const inYear = (one: number | string) => `${one}-${month}-${day.padStart(2, '0')}`
  const date = inYear(year ?? lastYear(today, inYear))
  return isValidIsoDate(date) && date <= today ? oneDay(formatDateDmy(date), date) : undefined
}

function monthNamed(today: DayKey, month: string, named?: string): Period | undefined {
  const year = named ?? lastYear(today, (one) => `${one}-${month}-01`)
  const from = `${year}-${month}-01`
  const name = MONTHS[Number(month) - 1]?.replace('y?', '')
  return from <= today ? { name: `${year}-yil ${name}`, days: monthOf(from) } : undefined
}

function lastYear(today: DayKey, inYear: (year: number) => DayKey): number {
  const year = Number(today.slice(0, 4))
  return inYear(year) <= today ? year : year - 1
}

/** To its last day: what was entered after the day's sale may already belong to tomorrow. */
function monthOf(day: DayKey): DateRange {
  const from = periodStart('month', day)
  return { from, to: addDays(periodStart('month', addDays(from, 31)), -1) }
}

const yearOf = (day: DayKey): DateRange => ({ from: periodStart('year', day), to: `${day.slice(0, 4)}-12-31` })

/** The days that the words name, and the words without them. A second time stays over. */
export function takePeriod(words: readonly string[], today: DayKey): { period?: Period; rest: string[] } {
  const text = words.join(' ')
  for (const { says, period } of TIMES) {
    const found = new RegExp(`(?<![^ ])(?:${says})(?![^ ])`).exec(text)
    if (!found) continue
    const named = period(today, found.slice(1))
    if (!named) break // "31-noyabr" is not November
    const rest = `${text.slice(0, found.index)} ${text.slice(found.index + found[0].length)}`
    return { period: named, rest: rest.split(' ').filter(Boolean) }
  }
  return { rest: [...words] }
}

const OTHER_TIMES = new RegExp(
  `^(?:${PAST}|${LAST}|keyingi|kelasi|kun|[hx]afta|oy|yil|chorak|kvartal|ertaga|indin|boshida|boshi|oxiri|oxirida|ortasi|oldin|avval|` +
    `kecha|bugun|dushanba|seshanba|chorshanba|payshanba|juma|shanba|yakshanba|${MONTHS.join('|')})(?:${ENDINGS}|dan|gacha|lar)*$`,
)

/** Whether the word speaks of a time. Left over, no figure here belongs to it. */
export const isTime = (word: string): boolean => OTHER_TIMES.test(word)

/** For slips of the finger. */
export const TIME_WORDS = [
  'bugun',
  'kecha',
  'hafta',
  'yanvar',
  'fevral',
  'aprel',
  'avgust',
  'sentabr',
  'oktabr',
  'noyabr',
  'dekabr',
  'oxirgi',
]

export const TIME_ENDINGS = new RegExp(`^${END}$`)

export const todayOf = (today: DayKey): Period => oneDay('bugun', today)
export const monthBefore = (today: DayKey): Period => ({ name: "o'tgan oy", days: monthOf(addDays(periodStart('month', today), -1)) })
export const monthOfToday = (today: DayKey): Period => ({ name: 'shu oy', days: monthOf(today) })

/** What sets two times side by side: "bu oy va o'tgan oy", "kechagi bilan solishtir", "o'tgan oyga nisbatan". */
const JOINS = /^(?:va|bilan|yoki)$/
const MORE = /^(?:kop|kam|oz|yaxshi|baland|past)/
const COMPARES = /^(?:nisbatan|qaraganda|solishtir|taqqosla|farq)/
/** "savdo oshdimi", "xarajat kamaydimi": than in the time before. */
const GROWS = /^(?:osh?|kopay|ort|kamay|pasay)(?:di|yap|gan|ib)\p{L}*mi$/u

/** "Sergeli va Yunusobod", "Sergelini Yunusobod bilan solishtir" */
export const isJoin = (word: string): boolean => JOINS.test(word) || COMPARES.test(word)

type Comparison = { period: Period; versus: Period; rest: string[] }

/** The days before those that the words name; without a time the last thirty are compared, for a month may just have begun. */
function takeGrowth(words: readonly string[], today: DayKey): Comparison {
  const asked = words.filter((word) => !GROWS.test(word) && !/^(?:yoki$|tush)/.test(word))
  const { period = lastDays(today, 30), rest } = takePeriod(asked, today)
  const named = /^shu (.+)$/.exec(period.name)?.[1]
  const length = daysBetween(period.days.from, period.days.to) + 1
  const days = { from: addDays(period.days.from, -length), to: addDays(period.days.from, -1) }
  const before = { name: joinDays({ from: formatDateDmy(days.from), to: formatDateDmy(days.to) }), days }
  return { period, versus: (named && takePeriod(['otgan', named], today).period) || before, rest }
}

/** The later of two periods, the earlier one, and the words without them. Who names one compares it with the present. */
export function takeComparison(words: readonly string[], today: DayKey): Comparison | undefined {
  if (words.some((word) => GROWS.test(word))) return takeGrowth(words, today)
  const compares = words.some((word) => COMPARES.test(word))
  const isMore = words.some((word) => MORE.test(word)) && words.some((word) => /dan$/.test(word) && isTime(word))
  if (!compares && !isMore && !words.some((word) => JOINS.test(word))) return undefined
  const asked = words.filter((word) => !COMPARES.test(word)).map((word) => withoutCase(word))
  const first = takePeriod(asked, today)
  if (!first.period) return undefined
  const second = takePeriod(first.rest, today)
  const other = second.period ?? (compares || isMore ? presentLike(first.period, today) : undefined)
  if (!other || datesOf(other) === datesOf(first.period)) return undefined
  // "o'tgan oydagi shu kun" is one of its days.
  if (compares && isOneDay(other) !== isOneDay(first.period)) return undefined
  const [versus, period] = [first.period, other].sort((a, b) => (a.days.from < b.days.from ? -1 : 1)) as [Period, Period]
  const rest = second.rest.filter((word) => !JOINS.test(word) && !(isMore && MORE.test(word)))
  return { period, versus, rest }
}

/** "kechagidan" and "oyga" as "kechagi" and "oy" */
function withoutCase(word: string): string {
  const stem = word.replace(/(?:dan|ga)$/, '')
  return stem !== word && isTime(stem) ? stem : word
}

function presentLike({ days }: Period, today: DayKey): Period | undefined {
  const length = daysBetween(days.from, days.to)
  const name = length < 1 ? 'bugun' : length < 8 ? 'shu hafta' : length < 32 ? 'shu oy' : 'shu yil'
  return takePeriod(name.split(' '), today).period
}

export const isToday = ({ days }: Period, today: DayKey): boolean => days.from === today && days.to === today
export const isOneDay = ({ days }: Period): boolean => days.from === days.to
