import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { isAtWork, type WorkDay } from '#/attendance/workDays'
import { formatHoursMinutes } from '#/attendance/workHours'
import { formatDateDmy } from '#/core/days'
import { countStates, readWorkers, showState, sumMinutes, type Worker } from './areas/attendance.ts'
import { questionValue } from './askBack.ts'
import { isCalled } from './names.ts'
import { isOneDay, lastDays, type Period, takePeriod, todayOf } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'
import { takeBranch } from './question.ts'
import { capitalized, timeText } from './texts.ts'
import { meaningOf, withoutFillers, wordsOf } from './words.ts'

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
  const { period = usual, rest: withoutDays } = takePeriod(words, pharmacy.today)
  // A person may be called like a branch.
  const { branch, rest } = takeBranch(withoutDays, pharmacy)
  return (await ofPerson(pharmacy, withoutDays, period)) ?? (branch && ofPerson(pharmacy, rest, period, branch))
}

async function ofPerson(
  pharmacy: Pharmacy,
  words: readonly string[],
  period: Period,
  branch?: Branch,
): Promise<AssistantAnswer | undefined> {
  const name = withoutFillers(words).filter((word) => !MAY_STAND_BESIDE.includes(meaningOf(word) ?? ''))
  if (name.length === 0) return undefined
  const found = (await readWorkers(pharmacy, { period, branch })).filter((one) => isCalled(name, wordsOf(one.name), { isStaff: true }))
  const [person] = found
  if (!person) return undefined

  const question = (one: Worker) => `${period.name} ${one.place} ${one.name} keldimi`
  const isNamedOnce = new Set(found.map(question)).size === 1
  if (!isNamedOnce) {
    const options = found.map((one) => ({ value: questionValue(question(one)), label: one.name, hint: one.place }))
    return { status: 'ask', ask: { text: 'Qaysi biri?', options } }
  }
  const data = isOneDay(period) ? { items: found.flatMap(showWholeDay) } : showSeveralDays(person.days)
  return {
    status: 'ok',
    understood: `Davomat, ${person.name}, ${timeText(period)}`,
    data: { type: 'attendance', title: `${capitalized(period.name)}: ${person.name}`, ...data },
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
