import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { type DateRange, minutesOfDay } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { queryKeys } from '#/core/query/queryKeys'
import { isActiveStaff } from '#/core/session/staffScope'
import { dayBounds, tashkentDate, tashkentTime } from '#/core/tashkent'
import { arrivalStatus } from '../attendanceStatus'
import { fetchStaffTerms } from '../staffTerms'
import { dailyWorkSummary } from '../workHours'

const SESSION_COLUMNS =
  'id, user_id, keldim_vaqt, ketdim_vaqt, status, needs_review, signal_state, last_fix_at, last_ping_at, last_heartbeat_at, native_hb_at, bubble_active, hb_battery_pct' as const

async function readStaffStatus({ from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const [profiles, termsOf, branches, sessions, sales] = await Promise.all([
    backendClient
      .from('profiles')
      .select('id, user_id, ism, branch_id, role, archived_at, employee_status, status')
      .not('branch_id', 'is', null)
      .is('archived_at', null)
      .order('ism')
      .throwOnError(),
    fetchStaffTerms({ from, to }),
    backendClient.from('branches').select('id, nom').eq('is_active', true).is('archived_at', null).order('nom').throwOnError(),
    fetchAllPages((first, last) =>
      backendClient
        .from('attendance')
        .select(SESSION_COLUMNS)
        .gte('keldim_vaqt', bounds.from)
        .lte('keldim_vaqt', bounds.to)
        .order('keldim_vaqt')
        .order('id')
        .range(first, last),
    ),
    fetchAllPages((first, last) =>
      backendClient
        .from('sales')
        .select('user_id, branch_id')
        .eq('is_deleted', false)
        .gte('sana', from)
        .lte('sana', to)
        .order('sana')
        .order('id')
        .range(first, last),
    ),
  ])
  const staff = profiles.data.filter(isActiveStaff).map((person) => ({ ...person, terms: termsOf(person) }))
  const names = new Map(staff.map((profile) => [profile.user_id, { ism: profile.ism }]))
  return {
    days: { from, to },
    staff,
    branches: branches.data,
    sessions: sessions.filter(({ user_id }) => names.has(user_id)).map((session) => ({ ...session, profiles: names.get(session.user_id) })),
    sales,
  }
}

export type StaffStatus = Awaited<ReturnType<typeof readStaffStatus>>

/** Who works for the business, and what he did in the period. */
export const staffStatusQuery = (range: DateRange) =>
  queryOptions({
    queryKey: queryKeys.attendance({ ...range, monitor: true }),
    queryFn: () => readStaffStatus(range),
    staleTime: 0,
  })

export type StaffMonitorRow = ReturnType<typeof buildStaffRows>[number]

/** One row for each employee. Who came when is told by his first session, when he left by his last. Open sessions count up to `now`. */
export function buildStaffRows({ days: period, staff, branches, sessions, sales }: StaffStatus, now: Date) {
  const sessionsOf = groupBy(sessions, ({ user_id }) => user_id)
  const daysOf = groupBy(dailyWorkSummary(sessions, now), ({ user_id }) => user_id)
  // Who has entered one, and for which branch.
  const withSales = new Set<string | null>(sales.flatMap(({ user_id, branch_id }) => [user_id, branch_id]))
  return staff.map(({ id, user_id, ism, branch_id, terms }) => {
    const own = sessionsOf.get(user_id ?? '') ?? []
    const days = daysOf.get(user_id ?? '') ?? []
    const branch = branches.find((one) => one.id === branch_id)
    const [first, last] = [own[0], own.at(-1)]
    const isOver = period.to < tashkentDate(now) || minutesOfDay(tashkentTime(now)) >= minutesOfDay(terms.workEnd)
    const hasReported = withSales.has(user_id)
    return {
      id,
      user_id,
      ism,
      branch_nom: branch?.nom ?? '—',
      ...arrivalStatus(first, period, terms, now),
      arrival_time: first && tashkentTime(first.keldim_vaqt),
      ketdim_time: last?.ketdim_vaqt ? tashkentTime(last.ketdim_vaqt) : undefined,
      work_minutes: days.reduce((sum, day) => sum + day.creditedMinutes, 0),
      status: first?.status || 'normal',
      report_status: hasReported ? ('yopdi' as const) : ('yopmadi' as const),
      /** Came, and has gone home from a branch whose sale nobody has entered. */
      owes_report: own.length > 0 && isOver && !hasReported && !withSales.has(branch_id),
      open_session: own.find((session) => !session.ketdim_vaqt),
      needs_review: own.some((session) => session.needs_review),
      is_suspicious: days.some((day) => day.isSuspicious),
    }
  })
}
