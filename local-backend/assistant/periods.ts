import { addDays, type DateRange, type DayKey, periodStart } from '#/core/days'
import { takePhrase, without } from './words.ts'

/** The days of a question, and how an answer names them. */
export type Period = { name: string; days: DateRange }

const NAMED_DAYS: readonly { phrases: string[]; name: string; days(today: DayKey): DateRange }[] = [
  { phrases: ['bugungi kun', 'bugun', 'hozir', 'shu|bu kun'], name: 'bugun', days: (today) => ({ from: today, to: today }) },
  { phrases: ['kecha'], name: 'kecha', days: (today) => ({ from: addDays(today, -1), to: addDays(today, -1) }) },
  // The last seven days, as on the director's home.
  {
    phrases: ["shu|bu|joriy|oxirgi|so'nggi hafta|haftalik", 'hafta|haftalik', "oxirgi|so'nggi 7 kun"],
    name: 'shu hafta',
    days: (today) => ({ from: addDays(today, -6), to: today }),
  },
  { phrases: ['shu|bu|joriy oy boshidan', 'shu|bu|joriy oy|oylik', 'oy boshidan'], name: 'shu oy', days: monthOf },
  { phrases: ["o'tgan|oldingi oy"], name: "o'tgan oy", days: (today) => monthOf(addDays(periodStart('month', today), -1)) },
  {
    phrases: ['shu|bu|joriy yil boshidan', 'shu|bu|joriy yil|yillik', 'yil boshidan'],
    name: 'shu yil',
    days: (today) => ({ from: periodStart('year', today), to: `${today.slice(0, 4)}-12-31` }),
  },
]

/** To its last day: what was entered after the day's sale may already belong to tomorrow. */
function monthOf(day: DayKey): DateRange {
  const from = periodStart('month', day)
  return { from, to: addDays(periodStart('month', addDays(from, 31)), -1) }
}

/** "kechadan" and "kechagacha" are more days than yesterday. */
const ENDINGS = /^(?:gi|da|ni|ning|si|i|chi|mi)*$/

/** The days that the words name, and the words without them. A second time stays over. */
export function takePeriod(words: readonly string[], today: DayKey): { period?: Period; rest: string[] } {
  for (const { phrases, name, days } of NAMED_DAYS) {
    for (const phrase of phrases) {
      const rest = takePhrase(words, phrase, ENDINGS)
      if (rest) return { period: { name, days: days(today) }, rest }
    }
  }
  return { rest: [...words] }
}

const OTHER_TIMES =
  "o'tgan|oldingi|avvalgi|keyingi|kelasi kun hafta|haftalik oy|oylik yil|yillik chorak kvartal ertaga indin " +
  'dushanba seshanba chorshanba payshanba juma shanba yakshanba ' +
  'yanvar fevral mart aprel may iyun iyul avgust sentabr oktabr noyabr dekabr'

/** Whether the words left over still speak of a time, which no figure here belongs to. */
export const namesOtherTime = (rest: readonly string[]): boolean =>
  rest.some((word) => /\d/.test(word)) || without(rest, OTHER_TIMES).length < rest.length

export const todayOf = (today: DayKey): Period => ({ name: 'bugun', days: { from: today, to: today } })

export const isToday = ({ days }: Period, today: DayKey): boolean => days.from === today && days.to === today
export const isOneDay = ({ days }: Period): boolean => days.from === days.to
