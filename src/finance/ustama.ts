import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'

/** The markup on goods, in percent, where none is known. */
export const DEFAULT_USTAMA = 20
const MAX_USTAMA = 300

const isUstama = (percent: number) => percent >= 0 && percent <= MAX_USTAMA

/** The markup that somebody typed, with two decimals at most; null for what is none. */
export function parseUstama(value: unknown): number | null {
  const text = String(value ?? '')
    .trim()
    .replace(',', '.')
  const percent = Number(text)
  return text && isUstama(percent) ? Math.round(percent * 100) / 100 : null
}

/** The selling price in whole so'm. */
export function priceWithUstama(cost: number, ustama = DEFAULT_USTAMA): number {
  return Math.round(cost * (1 + ustama / 100))
}

/** The share of the turnover that is gross profit: a markup of 20 % leaves a sixth. */
export function ustamaMarginRate(ustama = DEFAULT_USTAMA): number {
  return ustama / (100 + ustama)
}

export function ustamaProfit(turnover: number, ustama = DEFAULT_USTAMA, expense = 0) {
  const rate = ustamaMarginRate(ustama)
  const gross = Math.round(toAmount(turnover) * rate)
  return { rate, gross, net: gross - Math.round(toAmount(expense)) }
}

async function readAvgUstama(from: DayKey, to: DayKey, branchId: string | null): Promise<number> {
  const { data } = await backendClient.rpc('avg_ustama', { _from: from, _to: to, _branch: branchId }).throwOnError()
  const ustama = Number(data)
  return isUstama(ustama) ? ustama : DEFAULT_USTAMA
}

/** The average markup of the goods that came in; the default when it cannot be had. */
export const fetchAvgUstama = (from: DayKey, to: DayKey, branchId: string | null = null): Promise<number> =>
  readAvgUstama(from, to, branchId).catch(() => DEFAULT_USTAMA)

const avgUstamaQuery = (from: DayKey, to: DayKey, branchId: string | null) =>
  queryOptions({
    queryKey: ['avg-ustama', from, to, branchId],
    queryFn: () => readAvgUstama(from, to, branchId),
    enabled: Boolean(from && to),
    staleTime: 5 * 60_000,
  })

/** Of one branch, or of all. Until there is an answer, figures are built on the default. */
export const useAvgUstama = (from: DayKey, to: DayKey, branchId?: string | null): number =>
  useQuery(avgUstamaQuery(from, to, branchId ?? null)).data ?? DEFAULT_USTAMA
