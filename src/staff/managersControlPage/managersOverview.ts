import { queryOptions } from '@tanstack/react-query'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { countDays, isAtWork, workDaysOf } from '#/attendance/workDays'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, DAY_MS, type DayKey, periodStart } from '#/core/days'
import { sumMoney } from '#/core/money'
import { putRows, type RenewRows } from '#/core/query/changedRows'
import { dayBounds, tashkentDate } from '#/core/tashkent'
import { currentMonth, monthRange } from '#/core/ui/yearMonth'
import { computeFinanceTotals, NO_ROWS, splitRows } from '#/finance/financeTotals'
import { fetchReportRows } from '#/finance/periodRows'
import { NON_LOAN_EXPENSE_FILTER } from '#/payroll/employeeLoanAccounting'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { salesRegisterTotal } from '#/sales/secondCash'
import { fetchMarkups } from '#/sales/useAvgUstama'
import { computeEmployeeRating } from '../employeeRating'

const ONLINE_MS = 15 * 60_000
const DAYS_LOOKED_BACK = 30
const ACTIVITY_MS = 7 * DAY_MS
const ACTIVITIES_SHOWN = 100

const MANAGER_COLUMNS = 'id, user_id, ism, avatar_url, branch_id, branches:branch_id(nom)' as const

async function fetchManagers() {
  const managers = backendClient.from('profiles').select(MANAGER_COLUMNS).eq('role', 'menejer')
  const { data } = await managers.eq('status', 'approved').is('archived_at', null).throwOnError()
  return data.flatMap(({ user_id, ...manager }) => (user_id ? { ...manager, user_id } : []))
}
type Manager = Awaited<ReturnType<typeof fetchManagers>>[number]

const accountsOf = (managers: readonly Manager[]) => managers.map(({ user_id }) => user_id)
const selectAttendance = (managers: readonly Manager[]) =>
  backendClient
    .from('attendance')
    .select('id, user_id, keldim_vaqt, ketdim_vaqt, last_ping_at, last_heartbeat_at')
    .in('user_id', accountsOf(managers))

async function fetchMonth(managers: readonly Manager[], now: Date) {
  const ids = accountsOf(managers)
  const branchIds = [...new Set(managers.flatMap(({ branch_id }) => branch_id ?? []))]
  const month = currentMonth(now)
  const { from: first, to: last } = monthRange(month)
  const bounds = dayBounds(first, last)
  // On the first of a month everybody was last here in another one.
  const earlier = dayBounds(addDays(first, -DAYS_LOOKED_BACK), first)
  const [attendance, termsOf, ofBranches, sales, expenses, salaries, bonuses, collected, markups] = await Promise.all([
    fetchAllPages((from, to) =>
      selectAttendance(managers).gte('keldim_vaqt', earlier.from).lte('keldim_vaqt', bounds.to).order('id').range(from, to),
    ),
    fetchStaffTerms({ from: first, to: last }, ids),
    branchIds.length > 0 ? fetchReportRows({ from: first, to: last, branchIds }) : NO_ROWS,
    fetchAllPages((from, to) =>
      backendClient
        .from('sales')
        .select(`user_id, ${REGISTER_COLUMNS}`)
        .in('user_id', ids)
        .eq('is_deleted', false)
        .gte('sana', first)
        .lte('sana', last)
        .order('id')
        .range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient
        .from('expenses')
        .select('created_by, miqdor')
        .or(NON_LOAN_EXPENSE_FILTER)
        .in('created_by', ids)
        .eq('is_deleted', false)
        .gte('sana', first)
        .lte('sana', last)
        .order('id')
        .range(from, to),
    ),
    backendClient
      .from('salary_records')
      .select('user_id, jami_maosh')
      .in('user_id', ids)
      .eq('oy', month.month + 1)
      .eq('yil', month.year)
      .throwOnError(),
    fetchAllPages((from, to) =>
      backendClient
        .from('employee_bonuses')
        .select('user_id, amount')
        .in('user_id', ids)
        .gte('created_at', bounds.from)
        .lte('created_at', bounds.to)
        .order('id')
        .range(from, to),
    ),
    fetchAllPages((from, to) =>
      backendClient
        .from('client_debt_payments')
        .select('paid_by, amount')
        .in('paid_by', ids)
        .gte('created_at', bounds.from)
        .lte('created_at', bounds.to)
        .order('id')
        .range(from, to),
    ),
    fetchMarkups(first, last, branchIds),
  ])
  const branchRows = splitRows(ofBranches, ({ branch_id }) => branch_id ?? '')
  return { attendance, termsOf, branchRows, sales, expenses, salaries: salaries.data, bonuses, collected, markups }
}
export type ManagersMonth = Awaited<ReturnType<typeof fetchMonth>>

async function fetchActivities(managers: readonly Manager[], now: Date) {
  const names = new Map(managers.map(({ user_id, ism }) => [user_id, ism]))
  const { data } = await backendClient
    .from('audit_log')
    .select('id, user_id, action, table_name, created_at, reason')
    .in('user_id', [...names.keys()])
    .gte('created_at', new Date(now.getTime() - ACTIVITY_MS).toISOString())
    .order('created_at', { ascending: false })
    .limit(ACTIVITIES_SHOWN)
    .throwOnError()
  return data.map((entry) => ({ ...entry, manager_name: names.get(entry.user_id ?? '') || '—' }))
}
export type ManagerActivity = Awaited<ReturnType<typeof fetchActivities>>[number]

export type ManagerOverview = ReturnType<typeof overviewOf>

/** What a manager has done this month, until now, and what his branch has earned. */
function overviewOf(manager: Manager, month: ManagersMonth, now: Date) {
  const isHis = (row: { user_id: string | null }) => row.user_id === manager.user_id
  const latest = month.attendance.filter(isHis)
  const today = tashkentDate(now)
  const days = workDaysOf(latest, { from: periodStart('month', today), to: today }, month.termsOf(manager), now)
  const sales = month.sales.filter(isHis)
  const expenses = month.expenses.filter(({ created_by }) => created_by === manager.user_id)
  // The application reports, or the phone's own service for it.
  const reports = latest.flatMap(({ keldim_vaqt, last_ping_at, last_heartbeat_at }) => [keldim_vaqt, last_ping_at, last_heartbeat_at])
  const lastActive = Math.max(0, ...reports.map((time) => Date.parse(time ?? '') || 0))
  const attendance_days = days.filter(isAtWork).length
  const work_days = attendance_days + countDays(days, 'absent')
  const late_count = countDays(days, 'late')
  const sales_total = salesRegisterTotal(sales)
  return {
    ...manager,
    branch_name: manager.branches?.nom || '—',
    last_active: lastActive ? new Date(lastActive) : null,
    attendance_days,
    work_days,
    attendance_pct: work_days > 0 ? Math.round((attendance_days / work_days) * 100) : 100,
    late_count,
    sales_count: sales.length,
    sales_total,
    expenses_count: expenses.length,
    expenses_total: sumMoney(expenses.map(({ miqdor }) => miqdor)),
    profit: computeFinanceTotals(month.branchRows.get(manager.branch_id ?? '') ?? NO_ROWS, month.markups.get(manager.branch_id ?? ''))
      .netProfit,
    current_salary: month.salaries.findLast(isHis)?.jami_maosh ?? 0,
    rating: computeEmployeeRating({
      totalBonus: sumMoney(month.bonuses.filter(isHis).map(({ amount }) => amount)),
      totalRefund: sumMoney(month.collected.filter(({ paid_by }) => paid_by === manager.user_id).map(({ amount }) => amount)),
      totalDebtCollected: 0,
      totalLateDays: late_count,
    }),
  }
}

/** An open page hears nothing of a phone that falls silent, so it asks again as time passes. */
export const isOnline = ({ last_active }: Pick<ManagerOverview, 'last_active'>, now: number): boolean =>
  last_active !== null && now - last_active.getTime() < ONLINE_MS

/** Who is at work comes first. */
export function overviewManagers(managers: readonly Manager[], month: ManagersMonth, now: Date): ManagerOverview[] {
  const rank = (manager: ManagerOverview) => Number(isOnline(manager, now.getTime()))
  return managers.map((manager) => overviewOf(manager, month, now)).sort((a, b) => rank(b) - rank(a) || a.ism.localeCompare(b.ism))
}

async function loadBoard() {
  const now = new Date()
  const managers = await fetchManagers()
  if (managers.length === 0) return null
  const [month, activities] = await Promise.all([fetchMonth(managers, now), fetchActivities(managers, now)])
  return { managers, month, activities, now }
}
type Board = NonNullable<Awaited<ReturnType<typeof loadBoard>>>

/** All phones report every few minutes where they are. Only a manager who comes to work changes more than his own row. */
const renewAttendance: RenewRows<Board> = async (board, { table, ids }) => {
  if (table !== 'attendance') return undefined
  const { attendance } = board.month
  const { data } = await selectAttendance(board.managers).in('id', ids).throwOnError()
  if (data.some(({ id }) => !attendance.some((known) => known.id === id))) return undefined
  return { ...board, month: { ...board.month, attendance: putRows(attendance, ids, data) }, now: new Date() }
}

/** Another day begins other figures. */
export const managersOverviewQuery = (today: DayKey) =>
  queryOptions({
    queryKey: ['managers-overview', today],
    meta: { renewRows: renewAttendance },
    queryFn: loadBoard,
    select: (board) => ({
      managers: board ? overviewManagers(board.managers, board.month, board.now) : [],
      activities: board?.activities ?? [],
    }),
  })

export const averageAttendance = (managers: readonly Pick<ManagerOverview, 'attendance_pct'>[]): number =>
  managers.length ? Math.round(managers.reduce((sum, { attendance_pct }) => sum + attendance_pct, 0) / managers.length) : 0
