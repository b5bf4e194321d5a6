import type { Database } from '#/core/backend/database'
import { addDays, type DateRange, type DayKey, dayAndMonth, formatYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { tashkentDate, tashkentParts } from '#/core/tashkent'
import { registerTotal, type SaleValues } from '#/sales/saleFields'

/*
 * What the director's home shows of the whole chain. Its turnover is all takings with the off-book cash and without the surplus, of
 * whatever day; the detailed analysis counts by the rules of the finance pages.
 */

export const OVERVIEW_PERIODS = [
  { value: 'month', label: 'Oy' },
  { value: 'year', label: 'Yil' },
  { value: 'all', label: 'Barchasi' },
] as const

export type OverviewPeriod = (typeof OVERVIEW_PERIODS)[number]['value']

type Tables = Database['public']['Tables']
type SaleRow = SaleValues & { branch_id: string | null; sana: DayKey }
/** What one branch took in, or all of them on one day. */
export type Takings = { of: string | null; total: number }
type BranchRow = Pick<Tables['branches']['Row'], 'id' | 'nom' | 'rating_score' | 'manager_user_id'>
type StaffRow = Pick<Tables['profiles']['Row'], 'user_id' | 'ism' | 'avatar_url' | 'role' | 'branch_id'>

export type TrendPoint = { date: DayKey; label: string; value: number }
export type OverviewBranch = ReturnType<typeof describeBranches>[number]

export function salesChannelSum(sale: SaleValues): number {
  return sumMoney([registerTotal(sale), sale.qora_kassa, sale.uyga_pul])
}

/** Of all time there are many thousands of sales: nobody keeps them one by one. */
export const addUpSales = (sales: readonly SaleRow[], by: 'branch_id' | 'sana'): Takings[] =>
  Array.from(
    groupBy(sales, (sale) => sale[by]),
    ([of, own]) => ({ of, total: sumMoney(own.map(salesChannelSum)) }),
  )

export const sumTakings = (takings: readonly Takings[]) => sumMoney(takings.map(({ total }) => total))

/** The month goes by the clock in Tashkent, like the moment that it is compared with; everything else by the device's. */
export function overviewPeriodRange(period: OverviewPeriod, now = new Date()): DateRange & { label: string } {
  const today = formatYmd(now)
  if (period === 'year') return { from: periodStart('year', today), to: today, label: 'Bu yil' }
  if (period === 'all') return { from: '2000-01-01', to: today, label: 'Barcha davr' }
  const day = tashkentDate(now)
  return { from: periodStart('month', day), to: day, label: 'Bu oy' }
}

/** The same stretch of the month or year before, up to the same day. Of a month's last day only what was entered by this time counts. */
export function previousPeriodRange(period: OverviewPeriod, now = new Date()): (DateRange & { cutoff?: string }) | undefined {
  if (period === 'all') return undefined
  if (period === 'year') {
    const [year, month] = [now.getFullYear() - 1, now.getMonth()]
    return { from: `${year}-01-01`, to: sameDayOf(year, month, now.getDate()) }
  }
  const { year, month, day, hour, minute, second } = tashkentParts(now)
  const to = sameDayOf(Number(year), Number(month) - 2, Number(day))
  const milliseconds = String(now.getMilliseconds()).padStart(3, '0')
  return { from: periodStart('month', to), to, cutoff: `${to}T${hour}:${minute}:${second}.${milliseconds}+05:00` }
}

/** Or the last day of a month that is too short. */
function sameDayOf(year: number, month: number, day: number): DayKey {
  const daysInMonth = new Date(year, month + 1, 0).getDate()
  return formatYmd(new Date(year, month, Math.min(day, daysInMonth)))
}

export const TREND_DAYS = 30

/** What all branches took in on each of the last days; the last one is today. */
export function buildTrend(takings: readonly Takings[], today: DayKey): TrendPoint[] {
  const byDay = groupBy(takings, ({ of }) => of)
  return Array.from({ length: TREND_DAYS }, (_, index) => {
    const date = addDays(today, index + 1 - TREND_DAYS)
    return { date, label: dayAndMonth(date), value: sumTakings(byDay.get(date) ?? []) }
  })
}

type Reserves = readonly Pick<Tables['branch_assets']['Row'], 'branch_id' | 'current_balance'>[]

/** The reserves of the open branches: what a closed one has left does not count. */
export function sumReserves(branches: readonly BranchRow[], reserves: Reserves): number {
  const open = new Set(branches.map(({ id }) => id))
  return sumMoney(reserves.filter(({ branch_id }) => open.has(branch_id)).map(({ current_balance }) => current_balance))
}

/** What is known of each branch: a read that is not there leaves its own figure out, and no other. */
export function describeBranches(
  branches: readonly BranchRow[],
  reserves?: Reserves,
  takings?: readonly Takings[],
  staff?: readonly StaffRow[],
) {
  const ranking = branches
    .filter(({ rating_score }) => toAmount(rating_score) > 0)
    .sort((a, b) => toAmount(b.rating_score) - toAmount(a.rating_score))
  return branches.map((branch) => ({
    id: branch.id,
    nom: branch.nom,
    ratingRank: ranking.indexOf(branch) + 1 || null,
    asset: reserves && sumReserves([branch], reserves),
    sales: takings && sumTakings(takings.filter(({ of }) => of === branch.id)),
    managers: staff && managersOf(branch, staff),
  }))
}

/** Whether takings that were kept still belong to this month or year: they must not stand under a later "Bu oy" or "Bu yil". */
export const isOfNow = ({ period, from }: { period: OverviewPeriod; from: DayKey }, now: Date) =>
  from === overviewPeriodRange(period, now).from

/** The appointed one first, then all others who manage the branch. */
function managersOf(branch: BranchRow, staff: readonly StaffRow[]) {
  const appointed = staff.filter(({ user_id }) => user_id && user_id === branch.manager_user_id)
  const others = staff.filter(({ role, branch_id }) => role === 'menejer' && branch_id === branch.id)
  return [...new Set([...appointed, ...others])].map(({ user_id, ism, avatar_url }) => ({ user_id, ism: ism || '—', avatar_url }))
}

/** By how many percent the turnover is above that of the time before; undefined where there was none. */
export function turnoverChange(turnover: number, previous: number | undefined): number | undefined {
  return previous && previous > 0 ? ((turnover - previous) / previous) * 100 : undefined
}
