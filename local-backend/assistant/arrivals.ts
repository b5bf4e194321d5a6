import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { isAtWork, type WorkDay } from '#/attendance/workDays'
import { formatHoursMinutes } from '#/attendance/workHours'
import { formatDateDmy } from '#/core/days'
import { countStates, readWorkers, showState, sumMinutes, type Worker } from './areas/attendance.ts'
import { findNamed, offerNamed } from './namesakes.ts'
import { isOneDay, lastDays, takePeriod, todayOf } from './periods.ts'
import type { Pharmacy } from './pharmacy.ts'
import { capitalized, timeText } from './texts.ts'
import { meaningOf, withoutFillers } from './words.ts'

const ASKS_FOR_ARRIVAL: readonly string[] = [
  'keldi',
  'kelmadi',
  'kech',
  'davomat',
  'ish',
  'ishladi',
  'ishlayapti',
  'ketdi',
  'qayer',
  'tatil',
]
const MAY_STAND_BESIDE: readonly string[] = [...ASKS_FOR_ARRIVAL, 'qoldi', 'qachon', 'nechta', 'yoq', 'xodim', 'eng', 'kop']

/** "Madina keldimi": when one person came and went. Of two with the name the director chooses. */
export async function answerArrivalOf(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  const meanings = words.map(meaningOf)
  if (!meanings.some((one) => ASKS_FOR_ARRIVAL.includes(one ?? ''))) return undefined
  // "Madinaga qancha ketdi" asks for money.
  if (meanings.includes('ketdi') && meanings.includes('qancha') && words.some((word) => /[gkq]a$/.test(word))) return undefined
  // "Jasur necha marta kechikdi" asks for no single day.
  const isCounted = meanings.includes('nechta') && (meanings.includes('kech') || meanings.includes('kelmadi'))
  const usual = isCounted ? lastDays(pharmacy.today, 30) : todayOf(pharmacy.today)
  const { period = usual, rest } = takePeriod(words, pharmacy.today)
  const name = withoutFillers(rest).filter((word) => !MAY_STAND_BESIDE.includes(meaningOf(word) ?? ''))
  if (name.length === 0) return undefined
  const found = findNamed(pharmacy, await readWorkers(pharmacy, { period }), name)
  const [person] = found
  if (!person) return undefined
  if (found.length > 1) return offerNamed(pharmacy, found, (ism) => `${period.name} ${ism} keldimi`)
  return {
    status: 'ok',
    understood: `Davomat, ${person.name}, ${timeText(period)}`,
    entity: person.entity,
    data: {
      type: 'attendance',
      title: `${capitalized(period.name)}: ${person.name}`,
      ...(isOneDay(period) ? { items: showWholeDay(person) } : showSeveralDays(person.days)),
    },
  }
}

/** Also when he went home, and how long he was there. */
const showWholeDay = (worker: Worker) =>
  worker.days.map((day) => {
    const { absence, ...state } = showState(day)
    const left = day.checkOut && `Ketgan: ${day.checkOut} (${formatHoursMinutes(day.workedMin)})`
    return { label: worker.name, ...state, note: [worker.place, absence, left].filter(Boolean).join(' · ') }
  })

/** How many there were of each kind, and those on which he was late or absent. */
const showSeveralDays = (days: readonly WorkDay[]) => ({
  stats: countStates(days),
  items: days
    .filter(({ state }) => state === 'late' || state === 'absent')
    .map((day) => ({ ...showState(day), label: formatDateDmy(day.date) })),
  summary: `Ishlagan vaqti: ${days.filter(isAtWork).length} kun, ${formatHoursMinutes(sumMinutes(days))}`,
})
