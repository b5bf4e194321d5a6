import { expect, test } from 'vitest'
import { USUAL_TERMS, type WorkTerms } from '#/attendance/workTerms'
import { computeDisciplineScore, computeManagerScore } from './disciplineRating'
import { computeEmployeeRating } from './employeeRating'

/** From Monday the 4th to Sunday the 10th of May. */
const score = (spans: [from: string, to: string][], terms: Partial<WorkTerms> = {}, now = '2026-05-04T23:00:00') =>
  computeDisciplineScore(
    {
      rows: spans.map(([from, to]) => ({ user_id: 'ali', keldim_vaqt: `2026-05-${from}+05:00`, ketdim_vaqt: `2026-05-${to}+05:00` })),
      range: { from: '2026-05-04', to: '2026-05-10' },
      terms: { ...USUAL_TERMS, ...terms, free: { '2026-05-10': 'rest', ...terms.free } },
    },
    new Date(`${now}+05:00`),
  )

test.each([
  ['09:15:59', 0, 0],
  ['09:16:00', 16, -1],
  ['09:30:30', 30, -1],
  ['09:31:00', 31, -2],
])('who comes at %s is %s minutes late', (time, lateMinutesTotal, late) => {
  expect(score([[`04T${time}`, '04T18:00:00']])).toMatchObject({ raw: { lateMinutesTotal }, penalties: { late } })
})

test('who has come every day so far misses nothing', () => {
  const days = ['04', '05', '06'].map((day): [string, string] => [`${day}T09:00:00`, `${day}T18:00:00`])
  expect(score(days, {}, '2026-05-06T20:00:00')).toMatchObject({
    score: 100,
    label: "A'lo",
    parts: { attendance: 40, workHours: 35, punctuality: 25, overtimeBonus: 0 },
    penalties: { late: 0, absent: 0 },
  })
})

test.each([
  ['2026-05-07', 3, 1],
  ['2026-06-01', 1, 0],
])('who is expected since %s is not missed before', (since, expectedDays, absentDays) => {
  const spans: [string, string][] =
    expectedDays > 1
      ? [
          ['07T09:00:00', '07T18:00:00'],
          ['08T09:00:00', '08T18:00:00'],
        ]
      : []
  const { raw, penalties } = score(spans, { since }, '2026-05-09T20:00:00')
  expect([raw.expectedDays, raw.absentDays, penalties.absent]).toEqual([expectedDays, absentDays, 0 - 5 * absentDays])
})

test.each<[string, Partial<WorkTerms>, number]>([
  ['before his own hours of the first day', { workStart: '14:00:00' }, 100],
  ['on leave', { free: { '2026-05-04': 'leave' } }, 100],
  ['after they have begun', {}, 0],
])('who has not come %s', (_, terms, expected) => {
  expect(score([], terms, '2026-05-04T13:00:00').score).toBe(expected)
})

test('the hours after midnight are on time and no overtime', () => {
  expect(score([['04T20:00:00', '05T02:00:00']], {}, '2026-05-05T08:00:00').raw).toMatchObject({
    workedDays: 2,
    hardLateDays: 1,
    lateMinutesTotal: 660,
    overtimeMinutes: 240,
    onTimePct: 50,
  })
})

test('a day of leave is not expected, and a day of rest does not count', () => {
  const free = { '2026-05-04': 'leave', '2026-05-05': 'leave', '2027-01-01': 'leave' } as const
  const { raw, score: points } = score([['10T09:00:00', '10T18:00:00']], { free }, '2026-05-10T20:00:00')
  expect(raw).toMatchObject({ expectedDays: 4, workedDays: 0, absentDays: 4, leaveDays: 2 })
  expect(points).toBe(0)
})

test('a manager is measured by his branch', () => {
  const branch = { managerDiscipline: { score: 80 }, expiredAmount: 2_500_000, teamMotivCount: 10, teamSrogAmount: 500_000 }
  expect(computeManagerScore({ ...branch, teamScores: [100, 40] })).toMatchObject({
    score: 75,
    label: 'Yaxshi',
    parts: { teamManagement: 21, branchDiscipline: 16, expiredControl: 15, reports: 14, teamActivity: 5, motivSrog: 4 },
  })
  expect(computeManagerScore({ ...branch, teamScores: [], expiredAmount: 1e9 }).parts).toMatchObject({
    teamManagement: 0,
    expiredControl: 0,
    teamActivity: 0,
  })
})

test.each([
  [4999, 0, 0, 'poor'],
  [5000, 0, 1, 'poor'],
  [0, 3, -15, 'poor'],
  [500_000, 0, 50, 'average'],
  [2_000_000, 0, 200, 'excellent'],
])('a bonus of %s with %s late days gives %s points', (totalBonus, totalLateDays, rawScore, status) => {
  const rating = computeEmployeeRating({ totalBonus, totalLateDays, totalRefund: 0, totalDebtCollected: 0 })
  expect(rating).toMatchObject({ rawScore, status, score: Math.min(100, Math.max(0, rawScore)) })
})
