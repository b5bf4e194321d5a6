import { isAtWork, type WorkDay, workDaysOf } from '#/attendance/workDays'
import { absenceOn, hoursOn, type WorkTerms } from '#/attendance/workTerms'
import type { Database } from '#/core/backend/database'
import { type DateRange, minutesOfDay } from '#/core/days'
import { dayBounds } from '#/core/tashkent'

type AttendanceRow = Database['public']['Tables']['attendance']['Row']
type Session = Pick<AttendanceRow, 'user_id' | 'keldim_vaqt' | 'ketdim_vaqt'>

export type RatingGrade = {
  label: string
  emoji: string
  /** Class of the text. */
  color: string
  /** Classes of the card. */
  bgColor: string
}

const GRADES: (RatingGrade & { from: number })[] = [
  {
    from: 90,
    label: "A'lo",
    emoji: '🟢',
    color: 'text-success',
    bgColor: 'border border-success/40 bg-success-soft',
  },
  {
    from: 70,
    label: 'Yaxshi',
    emoji: '🥇',
    color: 'text-gold-ink',
    bgColor: 'border border-gold/40 bg-gold-soft',
  },
  {
    from: 50,
    label: "O'rtacha",
    emoji: '🟡',
    color: 'text-warning',
    bgColor: 'border border-warning/40 bg-warning-soft',
  },
]
const LOWEST_GRADE: RatingGrade = {
  label: 'Past',
  emoji: '🔴',
  color: 'text-destructive',
  bgColor: 'border border-destructive/40 bg-destructive-soft',
}

function gradeOf(score: number): RatingGrade {
  const { label, emoji, color, bgColor } = GRADES.find(({ from }) => score >= from) ?? LOWEST_GRADE
  return { label, emoji, color, bgColor }
}

const toScore = (points: number) => Math.min(100, Math.max(0, points))
const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0)

// An employee --------------------------------------------------------------------------------------------------------------

export type DisciplineInput = {
  /** Of one employee, in the period. */
  rows: readonly Session[]
  range: DateRange
  terms: WorkTerms
  /** On so many days something of a loan was paid back. */
  debtPaymentDays?: number
}

export type DisciplineScore = ReturnType<typeof computeDisciplineScore>

/** Who comes later than this loses twice as much. */
const HARD_LATE_MINUTES = 30

/** A day with impossible hours counts none: somebody forgot to check out. */
function overtimeMinutes({ date, summary }: WorkDay, terms: WorkTerms): number {
  if (!summary || summary.isSuspicious) return 0
  const end = Date.parse(dayBounds(date, date).from) + minutesOfDay(hoursOn(date, terms).end) * 60_000
  return sum(summary.segments.map((segment) => Math.max(0, segment.end.getTime() - Math.max(end, segment.start.getTime())) / 60_000))
}

/** The days that count for somebody's discipline, the oldest first. Who works on a free day, or on his first one, neither wins nor loses by it. */
export function ratedDays({ rows, range, terms }: DisciplineInput, now: Date) {
  const isOff = ({ date }: WorkDay) => ['rest', 'before'].includes(absenceOn(date, terms, now))
  const days = workDaysOf(rows, range, terms, now).map((day) => ({ ...day, overtime: overtimeMinutes(day, terms) }))
  return {
    worked: days.filter((day) => isAtWork(day) && !isOff(day)),
    absent: days.filter(({ state }) => state === 'absent'),
    leave: days.filter(({ state }) => state === 'leave'),
    due: days.filter(({ date }) => absenceOn(date, terms, now) === 'absent'),
  }
}

/** How reliably somebody came and stayed, from 0 to 100. Who did not have to come yet has missed nothing. */
export function computeDisciplineScore(input: DisciplineInput, now = new Date()) {
  const { terms, debtPaymentDays = 0 } = input
  const days = ratedDays(input, now)
  const [workedDays, absentDays] = [days.worked.length, days.absent.length]
  const expectedDays = Math.max(1, days.due.length)
  const hasNotBegun = days.due.length + workedDays === 0

  const late = days.worked.map(({ lateMin }) => lateMin)
  const lateDays = late.filter((minutes) => minutes > 0).length
  const hardLateDays = late.filter((minutes) => minutes > HARD_LATE_MINUTES).length
  const lateMinutesTotal = sum(late)
  const overtime = sum(days.worked.map((day) => day.overtime))
  const credited = sum(days.worked.map((day) => day.workedMin))

  const due = days.due.length > 0 ? days.due.map(({ date }) => hoursOn(date, terms)) : [{ start: terms.workStart, end: terms.workEnd }]
  const plannedMinutes = sum(due.map(({ start, end }) => Math.max(0, minutesOfDay(end) - minutesOfDay(start))))
  const regularMinutes = Math.max(0, credited - overtime - lateMinutesTotal)
  const attendanceRatio = hasNotBegun ? 1 : Math.min(1, workedDays / expectedDays)
  const onTimeRatio = workedDays ? (workedDays - lateDays) / workedDays : Number(hasNotBegun)
  const workHoursRatio = hasNotBegun ? 1 : plannedMinutes > 0 ? Math.min(1, regularMinutes / plannedMinutes) : 0

  const parts = {
    attendance: Math.round(attendanceRatio * 40),
    workHours: Math.round(workHoursRatio * 35),
    punctuality: Math.round(onTimeRatio * 25),
    overtimeBonus: Math.min(10, Math.round(overtime / 60)),
    debtRepaymentBonus: Math.max(0, debtPaymentDays),
  }
  const penalties = { late: 0 - lateDays - hardLateDays, absent: 0 - 5 * absentDays }
  const score = toScore(sum(Object.values(parts)) + penalties.late + penalties.absent)
  return {
    score,
    parts,
    penalties,
    raw: {
      workedDays,
      expectedDays,
      lateDays,
      hardLateDays,
      absentDays,
      leaveDays: days.leave.length,
      debtPaymentDays,
      fullDaysWithCheckout: days.worked.filter(({ summary }) => !summary?.hasOpenSession).length,
      suspiciousDays: days.worked.filter(({ summary }) => summary?.isSuspicious).length,
      overtimeMinutes: overtime,
      effectiveWorkMinutes: Math.max(0, credited - lateMinutesTotal),
      lateMinutesTotal,
      attendancePct: Math.round(attendanceRatio * 100),
      onTimePct: Math.round(onTimeRatio * 100),
      workHoursPct: Math.round(workHoursRatio * 100),
    },
    ...gradeOf(score),
  }
}

// A manager ----------------------------------------------------------------------------------------------------------------

export type ManagerScoreInput = {
  managerDiscipline: Pick<DisciplineScore, 'score'>
  /** The discipline of the branch's employees. */
  teamScores: readonly number[]
  /** What expired in the branch this month. */
  expiredAmount: number
  /** From this amount on, nothing is left of that part. */
  expiredThreshold?: number
  reportsOnTime?: number
  /** How often the branch's employees were paid for a campaign this month. */
  teamMotivCount?: number
  /** What the branch sold of goods near their end. */
  teamSrogAmount?: number
  motivSrogTarget?: number
}

export type ManagerScore = ReturnType<typeof computeManagerScore>

/** Such sales weigh as much as one paid campaign. */
const SROG_AMOUNT_PER_POINT = 100_000

export function computeManagerScore({
  managerDiscipline,
  teamScores,
  expiredAmount,
  expiredThreshold = 10_000_000,
  reportsOnTime = 0.9,
  teamMotivCount = 0,
  teamSrogAmount = 0,
  motivSrogTarget = 20,
}: ManagerScoreInput) {
  const people = Math.max(1, teamScores.length)
  const average = sum(teamScores) / people
  const activeShare = teamScores.filter((score) => score >= 50).length / people
  const expiredRatio = Math.max(0, 1 - expiredAmount / Math.max(1, expiredThreshold))
  const activity = (teamMotivCount + teamSrogAmount / SROG_AMOUNT_PER_POINT) / motivSrogTarget
  const parts = {
    teamManagement: Math.round((average / 100) * 30),
    branchDiscipline: Math.round((managerDiscipline.score / 100) * 20),
    expiredControl: Math.round(expiredRatio * 20),
    reports: Math.round(Math.min(1, Math.max(0, reportsOnTime)) * 15),
    teamActivity: Math.round(activeShare * 10),
    motivSrog: Math.round(Math.min(1, activity) * 5),
  }
  const score = toScore(sum(Object.values(parts)))
  return { score, parts, raw: { teamAvg: Math.round(average), expiredAmount }, ...gradeOf(score) }
}
