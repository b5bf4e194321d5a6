import type { Database } from '#/core/backend/database'
import { addDays, type DateRange, type DayKey, formatYmd, periodStart } from '#/core/days'
import { groupBy } from '#/core/groupBy'
import { sumMoney, toAmount } from '#/core/money'
import { tashkentDate, tashkentParts } from '#/core/tashkent'
import { registerTotal, type SaleValues } from '#/sales/saleFields'

/*
 * What the director's home shows of the whole chain. Its turnover is all takings without the surplus, on whichever side of the cut-over
 * they lie; the detailed analysis counts by the rules of the finance pages.
 */

export const OVERVIEW_PERIODS = [
  { value: 'month', label: 'Oy' },
  { value: 'year', label: 'Yil' },
  { value: 'all', label: 'Barchasi' },
] as const

export type OverviewPeriod = (typeof OVERVIEW_PERIODS)[number]['value']

type Tables = Database['public']['Tables']
export type SaleRow = SaleValues & { branch_id: string | null; sana: DayKey }
/** What a branch took in on a day, or on several that nobody asks for one by one. */
export type Takings = { branch_id: string | null; sana: DayKey; total: number }
type BranchRow = Pick<Tables['branches']['Row'], 'id' | 'nom' | 'rating_score' | 'manager_user_id'>
type StaffRow = Pick<Tables['profiles']['Row'], 'user_id' | 'ism' | 'avatar_url' | 'role' | 'branch_id'>

export type TrendPoint = { date: DayKey; label: string; value: number }
export type DirectorOverview = ReturnType<typeof buildDirectorOverview>
export type OverviewBranch = DirectorOverview['branches'][number]

export function salesChannelSum(sale: SaleValues): number {
  return sumMoney([registerTotal(sale), sale.qora_kassa, sale.uyga_pul])
}

export const toTakings = (sale: SaleRow): Takings => ({ branch_id: sale.branch_id, sana: sale.sana, total: salesChannelSum(sale) })

/** Of all time there are many thousands of sales. Only those of today are told from the others, which their first day stands for. */
export function addUpSales(sales: readonly SaleRow[], today: DayKey): Takings[] {
  const groups = groupBy(sales.map(toTakings), ({ branch_id, sana }) => `${branch_id} ${sana === today}`)
  return [...groups.values()].flatMap((takings) => takings.slice(0, 1).map((first) => ({ ...first, total: sumTakings(takings) })))
}

const sumTakings = (takings: readonly Takings[]) => sumMoney(takings.map(({ total }) => total))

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

export type OverviewRows = {
  /** The open branches, the oldest first. */
  branches: readonly BranchRow[]
  reserves: readonly Pick<Tables['branch_assets']['Row'], 'branch_id' | 'current_balance'>[]
  sales: readonly Takings[]
  /** None where there is nothing to compare with. */
  previousSales?: readonly Takings[]
  trendSales: readonly Takings[]
  /** Of today, without loans and the arrival of goods. */
  expenses: readonly { miqdor: number }[]
  staff: readonly StaffRow[]
}

export const TREND_DAYS = 30

export function buildDirectorOverview(rows: OverviewRows, period: OverviewPeriod, now = new Date()) {
  const today = formatYmd(now)
  const { from, label } = overviewPeriodRange(period, now)
  const reserves = groupBy(rows.reserves, ({ branch_id }) => branch_id)
  const salesByBranch = groupBy(rows.sales, ({ branch_id }) => branch_id)
  const salesByDay = groupBy(rows.trendSales, ({ sana }) => sana)
  const ranking = rows.branches
    .filter(({ rating_score }) => toAmount(rating_score) > 0)
    .sort((a, b) => toAmount(b.rating_score) - toAmount(a.rating_score))

  const branches = rows.branches.map((branch) => ({
    id: branch.id,
    nom: branch.nom,
    rating: toAmount(branch.rating_score) > 0 ? toAmount(branch.rating_score) : null,
    ratingRank: ranking.indexOf(branch) + 1 || null,
    asset: sumMoney((reserves.get(branch.id) ?? []).map(({ current_balance }) => current_balance)),
    sales: sumTakings(salesByBranch.get(branch.id) ?? []),
    managers: managersOf(branch, rows.staff),
  }))

  return {
    /** The day that "today" means here, and the first one of the period. */
    today,
    from,
    period,
    periodLabel: label,
    totalAssets: sumMoney(branches.map(({ asset }) => asset)),
    assetBranches: branches.map(({ id, nom, asset }) => ({ id, nom, asset })).sort((a, b) => b.asset - a.asset),
    turnover: sumTakings(rows.sales),
    prevTurnover: rows.previousSales && sumTakings(rows.previousSales),
    todaySales: sumTakings(rows.sales.filter(({ sana }) => sana === today)),
    todayExpense: sumMoney(rows.expenses.map(({ miqdor }) => miqdor)),
    activeBranchCount: branches.length,
    branches,
    trend: Array.from({ length: TREND_DAYS }, (_, index): TrendPoint => {
      const date = addDays(today, index + 1 - TREND_DAYS)
      return { date, label: date.slice(5).split('-').reverse().join('.'), value: sumTakings(salesByDay.get(date) ?? []) }
    }),
  }
}

/** Which figures of an overview still hold: one that was kept must not stand under a later "Bugun", "Bu oy" or "Bu yil" than its own. */
export function stillHolds({ today, from, period }: Pick<DirectorOverview, 'today' | 'from' | 'period'>, now: Date) {
  return { today: today === formatYmd(now), period: from === overviewPeriodRange(period, now).from }
}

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
