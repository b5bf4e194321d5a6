import type { AnswerData, AnswerItem } from '#/assistant/assistantAnswer'
import { arrivalStatus, startOf } from '#/attendance/attendanceStatus'
import { isActiveStaff } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import type { Pharmacy } from '../pharmacy.ts'
import type { Asked, Rule } from '../rule.ts'
import { branchName, heading } from '../texts.ts'

type Profile = {
  user_id: string | null
  ism: string
  role: string
  branch_id: string
  employee_status: string
  status: string
  archived_at: string | null
  work_start_time: string
}
type Session = { user_id: string; keldim_vaqt: string }
type Status = 'ontime' | 'late' | 'absent'

const STATUSES = { kelgan: 'ontime', kech_qoldi: 'late', kelmadi: 'absent' } as const

/** Everybody who works for the business, as on "Nazorat". */
export async function readArrivals(
  pharmacy: Pharmacy,
  { period, branch }: Pick<Asked, 'period' | 'branch'>,
): Promise<(AnswerItem & { status: Status })[]> {
  const profiles = await pharmacy.rows<Profile>(
    `select user_id, ism, role, branch_id, employee_status, status, archived_at, work_start_time::text from profiles
     where branch_id is not null and ($1::uuid is null or branch_id = $1) order by ism`,
    [branch?.id ?? null],
  )
  const { from, to } = dayBounds(period.days.from, period.days.to)
  // A time without a zone is read by the clock of the machine, wherever that is: what comes out is the clock in Tashkent.
  const sessions = await pharmacy.rows<Session>(
    `select distinct on (user_id) user_id, to_char(keldim_vaqt at time zone 'Asia/Tashkent', 'YYYY-MM-DD"T"HH24:MI:SS') as keldim_vaqt
     from attendance where keldim_vaqt between $1 and $2 order by user_id, attendance.keldim_vaqt, id`,
    [from, to],
  )
  const starts = await pharmacy.rows<{ id: string; work_start: string }>('select id, work_start::text from branches')
  return profiles.filter(isActiveStaff).map(({ user_id, ism, branch_id, work_start_time }) => {
    const first = sessions.find((session) => session.user_id === user_id)
    const start = startOf(work_start_time, starts.find(({ id }) => id === branch_id)?.work_start)
    const { attendance_status, late_minutes } = arrivalStatus(first, start)
    return {
      label: ism,
      value: late_minutes,
      note: branchName(pharmacy, branch_id),
      time: first?.keldim_vaqt.slice(11, 16),
      status: STATUSES[attendance_status],
    }
  })
}

/** The card with the people of these statuses; its figures count everybody. */
function show(subject: string, total: string, shown: readonly Status[], nobody: string) {
  return async (pharmacy: Pharmacy, asked: Asked): Promise<AnswerData | undefined> => {
    const people = await readArrivals(pharmacy, asked)
    if (people.length === 0) return undefined
    const count = (status: Status) => people.filter((person) => person.status === status).length
    const items = people.filter(({ status }) => shown.includes(status))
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
    answer: show('kelmaganlar', 'Kelmadi', ['absent'], 'Hamma ishga kelgan.'),
  },
  {
    name: 'Kim kech qoldi',
    asks: 'kim kech qoldi',
    when: ['kech'],
    may: `${PEOPLE} qoldi keldi`,
    intent: 'attendance_late',
    ...ofDay,
    answer: show('kech qolganlar', 'Kech qoldi', ['late'], 'Hech kim kech qolmagan.'),
  },
  {
    name: 'Kim keldi',
    asks: 'kim keldi',
    when: ['keldi', 'kim ish', 'xodim ish', 'kishi ish', 'kim ishlayapti', 'xodim ishlayapti', 'kishi ishlayapti'],
    may: PEOPLE,
    ...ofDay,
    answer: show('kelganlar', 'Keldi', ['ontime', 'late'], 'Hali hech kim kelmagan.'),
  },
  {
    name: 'Davomat',
    asks: 'davomat',
    when: ['davomat'],
    may: PEOPLE,
    intent: 'attendance_present',
    ...ofDay,
    answer: show('davomat', 'Jami xodimlar', ['absent', 'late', 'ontime'], ''),
  },
]
