import { queryOptions, useQuery } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { type DayKey, parseYmd } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { APPLICANTS } from '#/core/session/staffScope'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'
import { fetchSrogSales } from '#/finance/periodRows'
import { computeDisciplineScore, computeManagerScore } from '#/staff/disciplineRating'

/** The current month by the calendar of the device, as moments and as days. */
function thisMonth() {
  const { year, month } = currentMonth()
  const days = monthRange({ year, month })
  const [start, end] = [parseYmd(days.from), new Date(year, month + 1, 0, 23, 59, 59)]
  return { year, month: month + 1, days, moments: { from: start.toISOString(), to: end.toISOString() } }
}

type Month = ReturnType<typeof thisMonth>

const readAttendance = (userIds: readonly string[], { moments }: Month) =>
  fetchAllPages((first, last) => {
    const sessions = backendClient.from('attendance').select('user_id, keldim_vaqt, ketdim_vaqt, status').in('user_id', userIds)
    return sessions.gte('keldim_vaqt', moments.from).lte('keldim_vaqt', moments.to).order('id').range(first, last)
  })

/** Also who has left: his missing days are days without him. */
const readTeam = (branchId: string) =>
  fetchAllPages((first, last) => {
    const team = backendClient.from('profiles').select('user_id').eq('branch_id', branchId).eq('role', 'xodim')
    return team.not('status', 'in', APPLICANTS).order('id').range(first, last)
  })

const readExpired = (branchId: string, { year, month }: Month) =>
  fetchAllPages((first, last) => {
    const losses = backendClient.from('expired_products').select('amount').eq('branch_id', branchId)
    return losses.eq('year', year).eq('month', month).order('id').range(first, last)
  })

const readPayouts = ({ moments }: Month) =>
  fetchAllPages((first, last) => {
    const payouts = backendClient.from('motivation_payouts').select('id, employee_id')
    return payouts.gte('created_at', moments.from).lte('created_at', moments.to).order('id').range(first, last)
  })

const readBranch = (branchId: string, month: Month) =>
  Promise.all([
    readTeam(branchId),
    readExpired(branchId, month),
    readPayouts(month),
    fetchSrogSales({ ...month.days, branchIds: [branchId] }),
  ])

async function rateManager(userId: string, branchId: string | null) {
  const month = thisMonth()
  const ofBranch = branchId ? readBranch(branchId, month) : ([[], [], [], []] satisfies [[], [], [], []])
  const [termsOf, [team, expired, payouts, srogSales]] = await Promise.all([fetchStaffTerms(month.days), ofBranch])
  const teamIds = team.flatMap(({ user_id }) => user_id ?? [])
  const sessions = groupBy(await readAttendance([userId, ...teamIds], month), ({ user_id }) => user_id)
  const disciplineOf = (person: { user_id: string | null }) => {
    const rows = sessions.get(person.user_id ?? '') ?? []
    return computeDisciplineScore({ rows, range: month.days, terms: termsOf(person) })
  }
  return computeManagerScore({
    managerDiscipline: disciplineOf({ user_id: userId }),
    teamScores: team.map((person) => disciplineOf(person).score),
    expiredAmount: sumMoney(expired.map(({ amount }) => amount)),
    teamMotivCount: payouts.filter(({ employee_id }) => teamIds.includes(employee_id)).length,
    teamSrogAmount: sumMoney(srogSales.map(({ amount }) => amount)),
  })
}

const managerRatingQuery = (userId: string, branchId: string | null, month: string) =>
  queryOptions({
    queryKey: ['manager-rating', userId, branchId, month],
    queryFn: () => rateManager(userId, branchId),
    staleTime: 0,
    meta: { isKept: true },
  })

/** Computed once for each visit of the home. Without `isWanted` it waits: the figures of the first screen come first. */
export const useManagerRating = (userId: string, branchId: string | null, today: DayKey, isWanted: boolean) =>
  useQuery({ ...managerRatingQuery(userId, branchId, today.slice(0, 7)), enabled: isWanted })
