import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { absenceIn } from '#/attendance/workTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { APPLICANTS } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import { useClock } from '#/core/useClock'
import { fetchReportRows } from '#/finance/periodRows'

const fetchStaff = (branchId: string) =>
  fetchAllPages((first, last) => {
    const staff = backendClient.from('profiles').select('user_id, ism, role').eq('branch_id', branchId)
    return staff.is('archived_at', null).not('status', 'in', APPLICANTS).order('ism').order('id').range(first, last)
  })

/** Also at other branches. The newest first: of somebody who is back from lunch, the session that is still open counts. */
const fetchAttendance = (days: DateRange) =>
  fetchAllPages((first, last) => {
    const { from, to } = dayBounds(days.from, days.to)
    const sessions = backendClient.from('attendance').select('user_id, keldim_vaqt, ketdim_vaqt, status')
    const ofPeriod = sessions.gte('keldim_vaqt', from).lte('keldim_vaqt', to)
    return ofPeriod.order('keldim_vaqt', { ascending: false }).order('id').range(first, last)
  })

async function fetchBranchPeriod(branchId: string, { from, to }: DateRange) {
  const scope = { from, to, branchIds: [branchId] }
  const [rows, people, termsOf, attendance] = await Promise.all([
    fetchReportRows(scope),
    fetchStaff(branchId),
    fetchStaffTerms(scope),
    fetchAttendance(scope),
  ])
  const staff = people.map((person) => ({ ...person, terms: termsOf(person) }))
  const ids = new Set(people.map(({ user_id }) => user_id))
  return { ...rows, staff, attendance: attendance.filter(({ user_id }) => ids.has(user_id)) }
}

export type BranchPeriod = Awaited<ReturnType<typeof fetchBranchPeriod>>

/** All that the figures of a period are made of. Nothing of it may be missing: half of it would give wrong sums. */
export const branchPeriodQuery = (branchId: string | null, { from, to }: DateRange) =>
  queryOptions({
    queryKey: queryKeys.dashboard('branchPeriod', { branchId, from, to }),
    queryFn: () => fetchBranchPeriod(branchId ?? '', { from, to }),
    enabled: branchId !== null,
    // The home opens with a single day. The rows of a year would make each start slower.
    meta: { isKept: from === to },
  })

/** Since when somebody works here, and his picture. */
export const ownCardQuery = (userId: string) =>
  queryOptions({
    queryKey: ['own-card', userId],
    queryFn: async () => {
      const card = backendClient.from('profiles').select('created_at, avatar_url').eq('user_id', userId)
      return (await card.maybeSingle().throwOnError()).data
    },
    meta: { isKept: true },
  })

/** Who works in the branch, and why he would be missing in the period if he has not come. */
export function useBranchStaff(rows: BranchPeriod | undefined, days: DateRange) {
  const now = new Date(useClock())
  return rows?.staff.map((person) => ({ ...person, absence: absenceIn(days, person.terms, now) }))
}
export type BranchStaff = NonNullable<ReturnType<typeof useBranchStaff>>
