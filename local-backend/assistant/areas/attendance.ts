import type { AnswerData, AnswerStat } from '#/assistant/assistantAnswer'
import { countDays, isAtWork, type WorkDay, workDaysOf } from '#/attendance/workDays'
import { ABSENCES, type Absence, UNKNOWN_TERMS, type WorkTerms } from '#/attendance/workTerms'
import { groupBy } from '#/core/groupBy'
import { isActiveStaff } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import type { Named } from '../names.ts'
import { isOneDay, isToday } from '../periods.ts'
import type { Pharmacy } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'

type Profile = Parameters<typeof isActiveStaff>[0] & { user_id: string; ism: string; branch_id: string; telefon: string | null }
type Terms = { user_id: string; terms: WorkTerms }
type Session = Parameters<typeof workDaysOf>[0][number]

/** One of the staff, with the days that were asked for. */
export type Worker = Named & { name: string; place: string; days: readonly WorkDay[] }

/** Everybody who works for the business, as on "Nazorat". */
export async function readWorkers(pharmacy: Pharmacy, { period, branch }: Pick<Asked, 'period' | 'branch'>): Promise<Worker[]> {
  const { days } = period
  // As JSON, in which a time names its zone.
  const read = async <Row>(sql: string, params: unknown[]) =>
    (await pharmacy.rows<{ row: Row }>(`select to_json(found) as row from (${sql}) found`, params)).map(({ row }) => row)
  const profiles = await read<Profile>(
    `select ism, role, branch_id, telefon, status, employee_status, archived_at, user_id from profiles
     where branch_id is not null and ($1::uuid is null or branch_id = $1) order by ism, created_at`,
    [branch?.id ?? null],
  )
  const { from, to } = dayBounds(days.from, days.to)
  const sessions = groupBy(
    await read<Session>('select user_id, keldim_vaqt, ketdim_vaqt from attendance where keldim_vaqt between $1 and $2', [from, to]),
    ({ user_id }) => user_id,
  )
  const terms = await read<Terms>(
    `select user_id, json_build_object(
       'workStart', work_start, 'workEnd', work_end, 'since', since, 'free', free, 'otherHours', other_hours
     ) as terms from work_terms($1, $2)`,
    [days.from, days.to],
  )
  const [clock] = await pharmacy.rows<{ now: Date }>('select app_now() as now')
  const now = clock?.now ?? new Date()
  return profiles.filter(isActiveStaff).map(({ user_id, ism, branch_id, telefon }) => ({
    entity: { type: 'employee', id: user_id, name: ism },
    branchId: branch_id,
    phone: telefon,
    name: ism,
    place: branchName(pharmacy, branch_id),
    days: workDaysOf(sessions.get(user_id) ?? [], days, terms.find((own) => own.user_id === user_id)?.terms ?? UNKNOWN_TERMS, now),
  }))
}

const STATUSES: Partial<Record<WorkDay['state'], string>> = { worked: 'ontime', late: 'late', absent: 'absent' }

/** How a day went: when he came, or why he did not have to. */
export const showState = ({ state, lateMin, checkIn }: WorkDay) => ({
  value: lateMin,
  time: checkIn || undefined,
  status: STATUSES[state],
  absence: STATUSES[state] ? undefined : ABSENCES[state as Absence].label,
})

export const sumMinutes = (days: readonly WorkDay[]): number => days.reduce((sum, { workedMin }) => sum + workedMin, 0)

export const countStates = (days: readonly WorkDay[]): AnswerStat[] => [
  { label: 'Kelgan', value: countDays(days, 'worked'), tone: 'success' },
  { label: 'Kech qolgan', value: countDays(days, 'late'), tone: 'warning' },
  { label: 'Kelmagan', value: countDays(days, 'absent'), tone: 'danger' },
]

/** What a question asks of a day, and how the answer names it. */
type Card = { subject: string; total: string; isShown: (day: WorkDay) => boolean; nobody(days: readonly WorkDay[]): string }

/** The people of whom it is true; the figures of a single day count everybody. */
const show = (card: Card) => async (pharmacy: Pharmacy, asked: Asked) => {
  const workers = await readWorkers(pharmacy, asked)
  if (workers.length === 0) return undefined
  const title = heading(card.subject, asked.period, asked.branch)
  return isOneDay(asked.period) ? showDay(card, title, workers) : showDays(card, title, workers)
}

function showDay({ total, isShown, nobody }: Card, title: string, workers: readonly Worker[]): AnswerData {
  const items = workers.flatMap(({ name, place, days }) =>
    days.filter(isShown).map((day) => {
      const { absence, ...state } = showState(day)
      return { label: name, ...state, note: absence ? `${place} · ${absence}` : place }
    }),
  )
  return {
    type: 'attendance',
    title,
    total: { label: total, value: items.length, currency: 'kishi' },
    stats: countStates(workers.flatMap(({ days }) => days)),
    items,
    summary: items.length === 0 ? nobody(workers.flatMap(({ days }) => days)) : undefined,
  }
}

/** On how many of the days it was so with each of them, the most first. */
function showDays({ total, isShown, nobody }: Card, title: string, workers: readonly Worker[]): AnswerData {
  const items = workers
    .map(({ name, place, days }) => ({ label: name, value: days.filter(isShown).length, note: `${place} · ${noteOf(days)}` }))
    .filter(({ value }) => value > 0)
    .sort((a, b) => b.value - a.value)
  const sum = items.reduce((all, { value }) => all + value, 0)
  return {
    type: 'list',
    title,
    total: { label: total, value: sum, currency: 'marta' },
    items,
    summary: items.length === 0 ? nobody(workers.flatMap(({ days }) => days)) : undefined,
  }
}

const noteOf = (days: readonly WorkDay[]) =>
  `Kelgan ${days.filter(isAtWork).length}, kechikkan ${countDays(days, 'late')}, kelmagan ${countDays(days, 'absent')} kun`

const hasCome = ({ checkIn }: WorkDay) => checkIn !== ''
const showArrived = show({ subject: 'kelganlar', total: 'Keldi', isShown: hasCome, nobody: () => 'Hali hech kim kelmagan.' })
const showPresent = show({
  subject: 'ishdagilar',
  total: 'Hozir ishda',
  isShown: (day) => hasCome(day) && day.checkOut === '',
  nobody: () => 'Hozir hech kim ishda emas.',
})
const showEverybody = show({ subject: 'davomat', total: 'Jami xodimlar', isShown: () => true, nobody: () => '' })
const isAway = ({ state }: WorkDay) => state === 'leave' || state === 'rest'

const showAway = show({ subject: 'dam olayotganlar', total: 'Dam olyapti', isShown: isAway, nobody: () => 'Hamma ish kunida.' })

/** Of a new pharmacy, and before work begins, nobody is missed yet. */
function tellWhyNobodyIsMissing(days: readonly WorkDay[]): string {
  if (days.some(isAtWork)) return "Kelishi kerak bo'lganlarning hammasi kelgan."
  return days.every(isAway) ? 'Hech kim kelishi kerak emas edi.' : 'Hali hech kim kelishi kerak emas.'
}

/** Whose place is kept, such as a mother's: nobody expects them, so they have no days. */
async function readFrozen({ rows }: Pharmacy, { branch }: Asked): Promise<string[]> {
  const found = await rows<{ ism: string }>(
    `select ism from profiles where employee_status = 'frozen' and archived_at is null and ($1::uuid is null or branch_id = $1) order by ism`,
    [branch?.id ?? null],
  )
  return found.map(({ ism }) => ism)
}

const ofDays = { days: 'any', byBranch: true } as const
const PEOPLE = 'kim xodim kishi ish nechta barcha qaysi filial'

export const attendance: readonly Rule[] = [
  {
    name: 'Kim kelmadi',
    asks: 'kim kelmadi',
    when: ['kelmadi', 'kim yoq'],
    may: `${PEOPLE} eng kop`,
    intent: 'attendance_absent',
    ...ofDays,
    answer: show({
      subject: 'kelmaganlar',
      total: 'Kelmadi',
      isShown: ({ state }) => state === 'absent',
      nobody: tellWhyNobodyIsMissing,
    }),
  },
  {
    name: 'Kim kech qoldi',
    asks: 'kim kech qoldi',
    when: ['kech'],
    may: `${PEOPLE} eng kop qoldi keldi`,
    intent: 'attendance_late',
    ...ofDays,
    answer: show({
      subject: 'kech qolganlar',
      total: 'Kech qoldi',
      isShown: ({ state }) => state === 'late',
      nobody: () => 'Hech kim kech qolmagan.',
    }),
  },
  {
    name: "Kim ta'tilda",
    asks: "kim ta'tilda",
    when: ['tatil'],
    may: PEOPLE,
    knowsFuture: true,
    ...ofDays,
    answer: async (pharmacy, asked) => {
      const data = await showAway(pharmacy, asked)
      const frozen = await readFrozen(pharmacy, asked)
      return data && frozen.length > 0 ? { ...data, summary: `Ishi muzlatilgan: ${frozen.join(', ')}` } : data
    },
  },
  {
    name: 'Kim ishda',
    asks: 'kim ishda',
    when: ['kim ish', 'xodim ish', 'kishi ish', 'kim ishlayapti', 'xodim ishlayapti', 'kishi ishlayapti'],
    may: PEOPLE,
    ...ofDays,
    answer: (pharmacy, asked) => (isToday(asked.period, pharmacy.today) ? showPresent : showArrived)(pharmacy, asked),
  },
  {
    name: 'Kim keldi',
    asks: 'kim keldi',
    when: ['keldi', 'kim ishladi', 'xodim ishladi', 'kishi ishladi'],
    may: PEOPLE,
    ...ofDays,
    answer: showArrived,
  },
  {
    name: 'Davomat',
    asks: 'davomat',
    when: ['davomat'],
    may: PEOPLE,
    intent: 'attendance_present',
    ...ofDays,
    answer: (pharmacy, asked) => (isOneDay(asked.period) ? showEverybody : showArrived)(pharmacy, asked),
  },
]
