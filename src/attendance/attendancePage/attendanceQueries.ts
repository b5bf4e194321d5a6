import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { isActiveStaff } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import { fetchStaffTerms } from '../staffTerms'
import { UNKNOWN_TERMS } from '../workTerms'

const SESSION_COLUMNS = 'id, user_id, keldim_vaqt, ketdim_vaqt, status, source, needs_review, readiness'

async function readPeople(days: DateRange) {
  const people = backendClient.from('profiles').select('user_id, ism, role, archived_at, employee_status, status')
  const [{ data }, termsOf] = await Promise.all([people.throwOnError(), fetchStaffTerms(days)])
  return new Map(data.map((profile) => [profile.user_id, { ...profile, terms: termsOf(profile) }]))
}

async function readHistory({ from, to }: DateRange, userId: string | null) {
  const bounds = dayBounds(from, to)
  const readPage = (first: number, last: number) => {
    let query = backendClient.from('attendance').select(SESSION_COLUMNS).gte('keldim_vaqt', bounds.from).lte('keldim_vaqt', bounds.to)
    if (userId) query = query.eq('user_id', userId)
    return query.order('keldim_vaqt', { ascending: false }).order('id').range(first, last)
  }
  const [rows, people] = await Promise.all([fetchAllPages(readPage, { pageSize: 1000 }), readPeople({ from, to })])
  const sessions = rows.map((row) => {
    const profiles = people.get(row.user_id) ?? null
    return { ...row, profiles, terms: profiles?.terms ?? UNKNOWN_TERMS }
  })
  // Rows outlive a deleted account, and still count.
  return userId ? sessions : sessions.filter(({ profiles }) => !profiles || isActiveStaff(profiles))
}

export type HistorySession = Awaited<ReturnType<typeof readHistory>>[number]

export const staffNames = (sessions: readonly HistorySession[]) =>
  new Map(sessions.map(({ user_id, profiles }) => [user_id, profiles?.ism ?? 'Xodim']))

/** The sessions of a period, the newest first: one's own, or without a person all that the reader may see. */
export const attendanceHistoryQuery = (range: DateRange, userId: string | null) =>
  queryOptions({
    queryKey: queryKeys.attendance({ ...range, userId }),
    queryFn: () => readHistory(range, userId),
  })
