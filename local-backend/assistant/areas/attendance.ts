import type { AnswerData, AnswerItem } from '#/assistant/assistantAnswer'
import { arrivalStatus } from '#/attendance/attendanceStatus'
import { ABSENCES, type Absence, USUAL_TERMS, type WorkTerms } from '#/attendance/workTerms'
import { isActiveStaff } from '#/core/session/staffScope'
import { dayBounds, tashkentTime } from '#/core/tashkent'
import { isToday } from '../periods.ts'
import type { Pharmacy } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'

type Profile = Parameters<typeof isActiveStaff>[0] & { user_id: string; ism: string; branch_id: string }
type Terms = { user_id: string; terms: WorkTerms }
type Session = { user_id: string; keldim_vaqt: string; left_at: string | null; is_here: boolean }
/** None for who did not have to come. */
type Status = 'ontime' | 'late' | 'absent' | undefined

/** `left`: when he went home, unless he has come back. */
export type Arrival = AnswerItem & { status: Status; left?: string }

const STATUSES: Record<string, Status> = { kelgan: 'ontime', kech_qoldi: 'late', kelmadi: 'absent' }

/** Everybody who works for the business, as on "Nazorat". */
export async function readArrivals(pharmacy: Pharmacy, { period, branch }: Pick<Asked, 'period' | 'branch'>): Promise<Arrival[]> {
  const { days } = period
  // As JSON, in which a time names its zone.
  const read = async <Row>(sql: string, params: unknown[]) =>
    (await pharmacy.rows<{ row: Row }>(`select to_json(found) as row from (${sql}) found`, params)).map(({ row }) => row)
  const profiles = await read<Profile>(
    `select ism, role, branch_id, status, employee_status, archived_at, user_id from profiles
     where branch_id is not null and ($1::uuid is null or branch_id = $1) order by ism`,
    [branch?.id ?? null],
  )
  const { from, to } = dayBounds(days.from, days.to)
  const sessions = await read<Session>(
    `select user_id, min(keldim_vaqt) as keldim_vaqt, max(ketdim_vaqt) as left_at, bool_or(ketdim_vaqt is null) as is_here
     from attendance where keldim_vaqt between $1 and $2 group by user_id`,
    [from, to],
  )
  const terms = await read<Terms>(
    `select user_id, json_build_object(
       'workStart', work_start, 'workEnd', work_end, 'since', since, 'free', free, 'otherHours', other_hours
     ) as terms from work_terms($1, $2)`,
    [days.from, days.to],
  )
  const [clock] = await pharmacy.rows<{ now: Date }>('select app_now() as now')
  return profiles.filter(isActiveStaff).map((person) => {
    const first = sessions.find(({ user_id }) => user_id === person.user_id)
    const own = terms.find(({ user_id }) => user_id === person.user_id)?.terms ?? USUAL_TERMS
    const { attendance_status, late_minutes } = arrivalStatus(first, days, own, clock?.now ?? new Date())
    const status = STATUSES[attendance_status]
    const place = branchName(pharmacy, person.branch_id)
    return {
      label: person.ism,
      value: late_minutes,
      note: attendance_status in ABSENCES ? `${place} · ${ABSENCES[attendance_status as Absence].label}` : place,
      time: first && tashkentTime(first.keldim_vaqt),
      left: first?.left_at && !first.is_here ? tashkentTime(first.left_at) : undefined,
      status,
    }
  })
}

/** The card with the people of these statuses; its figures count everybody. */
function show(subject: string, total: string, isShown: (person: Arrival) => boolean, nobody: string) {
  return async (pharmacy: Pharmacy, asked: Asked): Promise<AnswerData | undefined> => {
    const people = await readArrivals(pharmacy, asked)
    if (people.length === 0) return undefined
    const count = (status: Status) => people.filter((person) => person.status === status).length
    const items = people.filter(isShown)
    return {
      type: 'attendance',
      title: heading(subject, asked.period, asked.branch),
      total: { label: total, value: items.length, currency: 'kishi' },
      stats: [
        { label: 'Kelgan', value: count('ontime'), tone: 'success' },
        { label: 'Kech qolgan', value: count('late'), tone: 'warning' },
        { label: 'Kelmagan', value: count('absent'), tone: 'danger' },
      ],
      items,
      summary: items.length === 0 ? nobody : undefined,
    }
  }
}

const hasCome = ({ time }: Arrival) => time !== undefined
const showArrived = show('kelganlar', 'Keldi', hasCome, 'Hali hech kim kelmagan.')
const showPresent = show('ishdagilar', 'Hozir ishda', (person) => hasCome(person) && !person.left, 'Hozir hech kim ishda emas.')

const ofDay = { days: 'one', byBranch: true } as const
const PEOPLE = 'kim xodim kishi ish nechta barcha'

export const attendance: readonly Rule[] = [
  {
    name: 'Kim kelmadi',
    asks: 'kim kelmadi',
    when: ['kelmadi', 'kim yoq'],
    may: PEOPLE,
    intent: 'attendance_absent',
    ...ofDay,
    answer: show('kelmaganlar', 'Kelmadi', ({ status }) => status === 'absent', "Kelishi kerak bo'lganlarning hammasi kelgan."),
  },
  {
    name: 'Kim kech qoldi',
    asks: 'kim kech qoldi',
    when: ['kech'],
    may: `${PEOPLE} qoldi keldi`,
    intent: 'attendance_late',
    ...ofDay,
    answer: show('kech qolganlar', 'Kech qoldi', ({ status }) => status === 'late', 'Hech kim kech qolmagan.'),
  },
  {
    name: 'Kim ishda',
    asks: 'kim ishda',
    when: ['kim ish', 'xodim ish', 'kishi ish', 'kim ishlayapti', 'xodim ishlayapti', 'kishi ishlayapti'],
    may: PEOPLE,
    ...ofDay,
    answer: (pharmacy, asked) => (isToday(asked.period, pharmacy.today) ? showPresent : showArrived)(pharmacy, asked),
  },
  {
    name: 'Kim keldi',
    asks: 'kim keldi',
    when: ['keldi', 'kim ishladi', 'xodim ishladi', 'kishi ishladi'],
    may: PEOPLE,
    ...ofDay,
    answer: showArrived,
  },
  {
    name: 'Davomat',
    asks: 'davomat',
    when: ['davomat'],
    may: PEOPLE,
    intent: 'attendance_present',
    ...ofDay,
    answer: show('davomat', 'Jami xodimlar', () => true, ''),
  },
]
