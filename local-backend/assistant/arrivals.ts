import type { AssistantAnswer } from '#/assistant/assistantAnswer'
import { type Arrival, readArrivals } from './areas/attendance.ts'
import { questionValue } from './askBack.ts'
import { isCalled } from './names.ts'
import { isOneDay, type Period, takePeriod, todayOf } from './periods.ts'
import type { Branch, Pharmacy } from './pharmacy.ts'
import { takeBranch } from './question.ts'
import { capitalized, timeText } from './texts.ts'
import { meaningOf, withoutFillers, wordsOf } from './words.ts'

const ASKS_FOR_ARRIVAL: readonly string[] = ['keldi', 'kelmadi', 'kech', 'davomat', 'ish', 'ishladi', 'ishlayapti']
const MAY_STAND_BESIDE: readonly string[] = [...ASKS_FOR_ARRIVAL, 'qoldi', 'qachon', 'nechta', 'yoq', 'xodim']

/** "Madina keldimi": when one person came. Of two with the name the director chooses. */
export async function answerArrivalOf(pharmacy: Pharmacy, words: readonly string[]): Promise<AssistantAnswer | undefined> {
  if (!words.some((word) => ASKS_FOR_ARRIVAL.includes(meaningOf(word) ?? ''))) return undefined
  const { period = todayOf(pharmacy.today), rest: withoutDays } = takePeriod(words, pharmacy.today)
  // A person may be called like a branch.
  const { branch, rest } = takeBranch(withoutDays, pharmacy)
  return (await ofPerson(pharmacy, withoutDays, period)) ?? (branch && ofPerson(pharmacy, rest, period, branch))
}

/** Who has gone home is not at work any more. */
const withLeaving = (one: Arrival) => (one.left ? { ...one, note: `${one.note} · Ketgan: ${one.left}` } : one)

async function ofPerson(
  pharmacy: Pharmacy,
  words: readonly string[],
  period: Period,
  branch?: Branch,
): Promise<AssistantAnswer | undefined> {
  const name = withoutFillers(words).filter((word) => !MAY_STAND_BESIDE.includes(meaningOf(word) ?? ''))
  if (name.length === 0) return undefined
  const people = await readArrivals(pharmacy, { period, branch })
  const found = people.filter(({ label }) => isCalled(name, wordsOf(label), { isStaff: true }))
  const [person] = found
  if (!person) return undefined
  if (!isOneDay(period))
    return { status: 'error', message: `${person.label}: faqat bir kun uchun javob bera olaman. Masalan: bugun yoki kecha.` }

  const question = (one: typeof person) => `${period.name} ${one.note} ${one.label} keldimi`
  const isNamedOnce = new Set(found.map(question)).size === 1
  if (!isNamedOnce) {
    const options = found.map((one) => ({ value: questionValue(question(one)), label: one.label, hint: one.note }))
    return { status: 'ask', ask: { text: 'Qaysi biri?', options } }
  }
  const title = `${capitalized(period.name)}: ${person.label}`
  return {
    status: 'ok',
    understood: `Davomat, ${person.label}, ${timeText(period)}`,
    data: { type: 'attendance', title, items: found.map(withLeaving) },
  }
}
