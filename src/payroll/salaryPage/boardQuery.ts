import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import type { BoardCycle, SalaryBoardAnswer } from '../salaryBoard'

export async function readSalaryBoard(branchId: string | null): Promise<SalaryBoardAnswer> {
  const { data } = await withTimeout(backendClient.rpc('salary_board', { _branch: branchId }).throwOnError())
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

/** The cycles with the worked days that the board has left out. */
export async function readWorkedDays<Cycle extends BoardCycle>(cycles: readonly Cycle[]): Promise<Cycle[]> {
  const _ids = cycles.filter((cycle) => cycle.is_old).map(({ id }) => id)
  if (_ids.length === 0) return [...cycles]
  const { data } = await withTimeout(backendClient.rpc('cycle_days', { _ids }).throwOnError())
  const found = new Map(data.map(({ id, worked_days }) => [id, worked_days as string[]]))
  return cycles.map((cycle) => {
    const worked_days = found.get(cycle.id)
    return worked_days ? { ...cycle, worked_days, is_old: false } : cycle
  })
}

/** Answers them as they are until their days have come. */
export function useWorkedDays<Cycle extends BoardCycle>(cycles: readonly Cycle[]): readonly Cycle[] {
  const old = cycles.filter((cycle) => cycle.is_old)
  const { data } = useQuery({
    queryKey: queryKeys.salary('days', old[0]?.user_id, old.length),
    queryFn: () => readWorkedDays(old),
    enabled: old.length > 0,
  })
  const complete = new Map(data?.map((cycle) => [cycle.id, cycle.worked_days]))
  return cycles.map((cycle) => {
    const worked_days = cycle.is_old ? complete.get(cycle.id) : undefined
    return worked_days ? { ...cycle, worked_days, is_old: false } : cycle
  })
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
