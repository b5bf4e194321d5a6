import { keepPreviousData, queryOptions, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DateRange, formatYmd } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { fetchListedExpenses } from '#/finance/periodRows'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import {
  addUpSales,
  buildDirectorOverview,
  type DirectorOverview,
  type OverviewPeriod,
  overviewPeriodRange,
  previousPeriodRange,
  type SaleRow,
  type Takings,
  TREND_DAYS,
  toTakings,
} from '../directorOverview'

const PAGES = { pageSize: 1000 }

type SaleRange = DateRange & { cutoff?: string }

/**
 * With a cut-off, the last day counts only what was entered until then. Each page is added up when it comes: all of them at once would
 * hold up a slow phone.
 */
async function readSales({ from, to, cutoff }: SaleRange, signal: AbortSignal, addUp: (sales: SaleRow[]) => Takings[]): Promise<Takings[]> {
  const sums: Takings[] = []
  await fetchAllPages(
    async (first, last) => {
      const columns = `branch_id, sana, ${REGISTER_COLUMNS}, qora_kassa, uyga_pul` as const
      const all = backendClient.from('sales').select(columns).eq('is_deleted', false).gte('sana', from).lte('sana', to)
      const counted = cutoff ? all.or(`sana.lt.${to},and(sana.eq.${to},created_at.lte.${cutoff})`) : all
      const page = await counted.order('sana').order('id').range(first, last).abortSignal(signal)
      sums.push(...addUp(page.data ?? []))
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

async function readOverview(period: OverviewPeriod, signal: AbortSignal) {
  const now = new Date()
  const today = formatYmd(now)
  const before = previousPeriodRange(period, now)
  const addUp = (sales: SaleRow[]) => addUpSales(sales, today)
  const [branches, reserves, sales, previousSales, trendSales, expenses, staff] = await Promise.all([
    readBranches(),
    readReserves(),
    readSales(overviewPeriodRange(period, now), signal, addUp),
    before && readSales(before, signal, addUp),
    readSales({ from: addDays(today, 1 - TREND_DAYS), to: today }, signal, (sales) => sales.map(toTakings)),
    fetchListedExpenses({ from: today, to: today }),
    readStaff(),
  ])
  return buildDirectorOverview({ branches, reserves, sales, previousSales, trendSales, expenses, staff }, period, now)
}

const overviewQuery = (period: OverviewPeriod) =>
  queryOptions({
    queryKey: queryKeys.dashboard('directorOverview', { period }),
    queryFn: ({ signal }) => readOverview(period, signal),
    meta: { isKept: true },
  })

/** The whole chain at a glance. While another period loads, the figures of the last one stay, under its own name. */
export function useDirectorOverview(period: OverviewPeriod) {
  // Else the cards below would ask first.
  usePrefetchQuery(overviewQuery(period))
  return useQuery({ ...overviewQuery(period), placeholderData: keepPreviousData })
}

type Answer = { data?: DirectorOverview; dataUpdatedAt: number }

/**
 * For what does not depend on the period: the newest answer that there was. It stays when a period cannot be read, and another one that
 * was read before the last sale does not bring the old figures back.
 */
export function useNewestOverview({ data, dataUpdatedAt }: Answer): DirectorOverview | undefined {
  const [newest, setNewest] = useState<Answer>({ dataUpdatedAt: 0 })
  const isNewer = data !== undefined && data !== newest.data && dataUpdatedAt >= newest.dataUpdatedAt
  if (isNewer) setNewest({ data, dataUpdatedAt })
  return isNewer ? data : newest.data
}
