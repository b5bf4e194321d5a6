import { keepPreviousData, type QueryKey, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DateRange, type DayKey, formatYmd } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import {
  addUpSales,
  buildTrend,
  type OverviewPeriod,
  overviewPeriodRange,
  previousPeriodRange,
  sumTakings,
  type Takings,
  TREND_DAYS,
} from '../directorOverview'
import { ALL_BRANCHES, periodExpensesQuery } from './directorPeriodQuery'

const PAGES = { pageSize: 1000 }

type SaleRange = DateRange & { cutoff?: string }

/**
 * With a cut-off, the last day counts only what was entered until then. Each page is added up when it comes: all of them at once would
 * hold up a slow phone.
 */
async function readSales({ from, to, cutoff }: SaleRange, by: 'branch_id' | 'sana', signal: AbortSignal): Promise<Takings[]> {
  const sums: Takings[] = []
  await fetchAllPages(
    async (first, last) => {
      const columns = `branch_id, sana, ${REGISTER_COLUMNS}, qora_kassa, uyga_pul` as const
      const all = backendClient.from('sales').select(columns).eq('is_deleted', false).gte('sana', from).lte('sana', to)
      const counted = cutoff ? all.or(`sana.lt.${to},and(sana.eq.${to},created_at.lte.${cutoff})`) : all
      const page = await counted.order('sana').order('id').range(first, last).abortSignal(signal)
      sums.push(...addUpSales(page.data ?? [], by))
      return page
    },
    { ...PAGES, signal },
  )
  return sums
}

const readBranches = () =>
  fetchAllPages((first, last) => {
    const open = backendClient
      .from('branches')
      .select('id, nom, rating_score, manager_user_id')
      .eq('is_active', true)
      .is('archived_at', null)
    return open.order('created_at').order('id').range(first, last)
  }, PAGES)

const readReserves = () =>
  fetchAllPages(
    (first, last) => backendClient.from('branch_assets').select('branch_id, current_balance').order('branch_id').range(first, last),
    PAGES,
  )

const readStaff = () =>
  fetchAllPages((first, last) => {
    const current = backendClient.from('profiles').select('user_id, ism, avatar_url, role, branch_id').is('archived_at', null)
    return current.order('ism').order('id').range(first, last)
  }, PAGES)

async function readPeriod(period: OverviewPeriod, signal: AbortSignal) {
  const range = overviewPeriodRange(period)
  return { ...range, period, takings: await readSales(range, 'branch_id', signal) }
}

/** `to` is the last day of the period that it is compared with. All time has nothing before it. */
async function readPeriodBefore(period: OverviewPeriod, signal: AbortSignal) {
  const now = new Date()
  const before = previousPeriodRange(period, now)
  const { to } = overviewPeriodRange(period, now)
  return { to, turnover: before && sumTakings(await readSales(before, 'branch_id', signal)) }
}

async function readTrend(signal: AbortSignal) {
  const today = formatYmd(new Date())
  return buildTrend(await readSales({ from: addDays(today, 1 - TREND_DAYS), to: today }, 'sana', signal), today)
}

type Reading<Answer> = { key: QueryKey; read: (signal: AbortSignal) => Promise<Answer>; keepsLast?: boolean }

function useKeptRead<Answer>({ key, read, keepsLast }: Reading<Answer>) {
  const query = { queryKey: key, queryFn: ({ signal }: { signal: AbortSignal }) => read(signal), meta: { isKept: true } }
  // Else the cards below would ask first.
  usePrefetchQuery(query)
  return useQuery({ ...query, placeholderData: keepsLast ? keepPreviousData : undefined })
}

const { dashboard } = queryKeys

/**
 * The whole chain at a glance. Each read stands for itself: one that fails takes no other figure with it. While another period loads, the
 * takings of the last one stay, under its own name.
 */
export function useDirectorOverview(period: OverviewPeriod, today: DayKey) {
  const expenses = periodExpensesQuery({ from: today, to: today }, ALL_BRANCHES, today)
  usePrefetchQuery(expenses)
  return {
    branches: useKeptRead({ key: dashboard('openBranches'), read: readBranches }),
    reserves: useKeptRead({ key: dashboard('reserves'), read: readReserves }),
    turnover: useKeptRead({
      key: dashboard('directorOverview', { period }),
      read: (signal) => readPeriod(period, signal),
      keepsLast: true,
    }),
    before: useKeptRead({ key: dashboard('periodBefore', { period }), read: (signal) => readPeriodBefore(period, signal) }),
    trend: useKeptRead({ key: dashboard('salesTrend'), read: readTrend }),
    expenses: useQuery(expenses),
    staff: useKeptRead({ key: dashboard('staff'), read: readStaff }),
  }
}
