import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DayKey } from '#/core/days'
import { DEFAULT_USTAMA, isUstama } from './ustama'

async function readAvgUstama(from: DayKey, to: DayKey, branchId: string | null): Promise<number> {
  const { data } = await backendClient.rpc('avg_ustama', { _from: from, _to: to, _branch: branchId }).throwOnError()
  return toUstama(data)
}

const toUstama = (value: unknown): number => (isUstama(Number(value)) ? Number(value) : DEFAULT_USTAMA)

/** The average markup of the goods that came in; the default when it cannot be had. */
export const fetchAvgUstama = (from: DayKey, to: DayKey, branchId: string | null = null): Promise<number> =>
  readAvgUstama(from, to, branchId).catch(() => DEFAULT_USTAMA)

/** Of each of these branches. */
export async function fetchMarkups(from: DayKey, to: DayKey, branchIds: readonly string[]): Promise<ReadonlyMap<string, number>> {
  const { data } = await backendClient.rpc('branch_ustama', { _from: from, _to: to })
  const known = new Map(data?.map(({ branch_id, ustama }) => [branch_id, ustama]))
  return new Map(branchIds.map((id) => [id, toUstama(known.get(id))]))
}

const avgUstamaQuery = (from: DayKey, to: DayKey, branchId: string | null) =>
  queryOptions({
    queryKey: ['avg-ustama', from, to, branchId],
    queryFn: () => readAvgUstama(from, to, branchId),
    enabled: Boolean(from && to),
    staleTime: 5 * 60_000,
    meta: { isKept: true },
  })

/** Undefined until it is known: for what must not be said too early, such as a loss. One that cannot be had is the default. */
export function useKnownUstama(from: DayKey, to: DayKey, branchId: string | null): number | undefined {
  const { data, isError } = useQuery(avgUstamaQuery(from, to, branchId))
  return data ?? (isError ? DEFAULT_USTAMA : undefined)
}

/** Of one branch, or of all. Until there is an answer, figures are built on the default. */
export const useAvgUstama = (from: DayKey, to: DayKey, branchId?: string | null): number =>
  useQuery(avgUstamaQuery(from, to, branchId ?? null)).data ?? DEFAULT_USTAMA
