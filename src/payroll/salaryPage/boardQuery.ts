import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import type { BoardCycle, SalaryBoardAnswer } from '../salaryBoard'

export async function readSalaryBoard(branchId: string | null): Promise<SalaryBoardAnswer> {
  const { data } = await withTimeout(backendClient.rpc('salary_board', { _branch: branchId, _brief: true }).throwOnError())
  return data as unknown as SalaryBoardAnswer
}

/** `null` for all branches. Others pay too, so it is read again at each look. */
export const salaryBoardQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: queryKeys.salary('board', branchId),
    queryFn: () => readSalaryBoard(branchId),
    staleTime: 0,
    refetchOnWindowFocus: 'always',
  })

/** The worked days that the board has left out, by the cycle's id. */
async function fetchWorkedDays(cycles: readonly BoardCycle[]): Promise<Map<string, string[]>> {
  const _ids = cycles.filter((cycle) => cycle.is_old).map(({ id }) => id)
  if (_ids.length === 0) return new Map()
  const { data } = await withTimeout(backendClient.rpc('cycle_days', { _ids }).throwOnError())
  return new Map(data.map(({ id, worked_days }) => [id, worked_days as string[]]))
}

const fillIn = <Cycle extends BoardCycle>(cycles: readonly Cycle[], found?: Map<string, string[]>): Cycle[] =>
  cycles.map((cycle) => {
    const worked_days = cycle.is_old ? found?.get(cycle.id) : undefined
    return worked_days ? { ...cycle, worked_days, is_old: false } : cycle
  })

export const readWorkedDays = async <Cycle extends BoardCycle>(cycles: readonly Cycle[]): Promise<Cycle[]> =>
  fillIn(cycles, await fetchWorkedDays(cycles))

/** Answers them as they are until their days have come. */
export function useWorkedDays<Cycle extends BoardCycle>(cycles: readonly Cycle[]): Cycle[] {
  const old = cycles.filter((cycle) => cycle.is_old)
  const { data } = useQuery({
    queryKey: queryKeys.salary('days', old[0]?.user_id, old.length),
    queryFn: () => fetchWorkedDays(old),
    enabled: old.length > 0,
  })
  return fillIn(cycles, data)
}

/** After a change of wages, cycles or debts. */
export function useRefreshSalary(): () => void {
  const cache = useQueryClient()
  const refreshFigures = useInvalidateDashboards()
  return () => {
    void refreshFigures()
    void refreshHeads(cache, 'salary', 'expenses')
  }
}
