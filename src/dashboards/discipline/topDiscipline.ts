import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DayKey, parseYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { computeDisciplineScore } from '#/staff/disciplineRating'

const PLACES = 5

const readStaff = () =>
  fetchAllPages((first, last) => {
    const staff = backendClient.from('profiles').select('id, user_id, ism, avatar_url, branch_id').in('role', ['xodim', 'menejer'])
    return staff.is('archived_at', null).order('id').range(first, last)
  })

const readAttendance = (from: DayKey, to: DayKey) =>
  fetchAllPages(
    (first, last) =>
      backendClient
        .from('attendance')
        .select('user_id, keldim_vaqt, ketdim_vaqt, status')
        .gte('keldim_vaqt', parseYmd(from).toISOString())
        .lt('keldim_vaqt', parseYmd(addDays(to, 1)).toISOString())
        .order('id')
        .range(first, last),
    { pageSize: 1000 },
  )

const readBranches = () => fetchAllPages((first, last) => backendClient.from('branches').select('id, nom').order('id').range(first, last))

const readDebtPayments = (from: DayKey, to: DayKey) =>
  fetchAllPages((first, last) => {
    const payments = backendClient.from('employee_debt_payments').select('user_id, payment_date')
    return payments.gte('payment_date', from).lte('payment_date', to).order('id').range(first, last)
  })

/** Who came most reliably this month, by the calendar of the device. Read once for each opening of the screen. */
export const topDisciplineQuery = (today: DayKey) =>
  queryOptions({
    queryKey: ['discipline-top', today],
    queryFn: async () => {
      const monthStart = periodStart('month', today)
      const [staff, attendance, branches, payments, termsOf] = await Promise.all([
        readStaff(),
        readAttendance(monthStart, today),
        readBranches(),
        readDebtPayments(monthStart, today),
        fetchStaffTerms({ from: monthStart, to: today }),
      ])
      const rowsOf = groupBy(attendance, ({ user_id }) => user_id)
      const paymentsOf = groupBy(payments, ({ user_id }) => user_id)
      const branchNames = new Map(branches.map(({ id, nom }) => [id, nom]))
      const range = { from: monthStart, to: today }
      return staff
        .map((person) => {
          const { id, user_id, ism, avatar_url, branch_id } = person
          const debtPaymentDays = new Set(paymentsOf.get(user_id ?? '')?.map(({ payment_date }) => payment_date)).size
          const rows = rowsOf.get(user_id ?? '') ?? []
          const { score, raw } = computeDisciplineScore({ rows, range, terms: termsOf(person), debtPaymentDays })
          const { attendancePct, onTimePct, workedDays } = raw
          return {
            id,
            user_id,
            ism,
            avatar_url,
            branch: branchNames.get(branch_id ?? '') ?? '',
            score,
            attendancePct,
            onTimePct,
            workedDays,
          }
        })
        .filter(({ score, workedDays }) => score > 0 && workedDays > 0)
        .sort((a, b) => b.score - a.score)
        .slice(0, PLACES)
    },
    staleTime: Number.POSITIVE_INFINITY,
    gcTime: 0,
  })
