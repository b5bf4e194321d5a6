import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import type { SalaryBoardAnswer } from '../salaryBoard'

/** The head of every read of wages. */
const SALARY_HEAD = 'salary'

export async function readSalaryBoard(branchId: string | null): Promise<SalaryBoardAnswer> {
  const { data } = await withTimeout(backendClient.rpc('salary_board', { _branch: branchId }).throwOnError())
  return data as unknown as SalaryBoardAnswer
}

/** `null` for all branches. Others pay too, so it is read again at each look. */
export const salaryBoardQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: [SALARY_HEAD, 'board', branchId],
    queryFn: () => readSalaryBoard(branchId),
    staleTime: 0,
    refetchOnWindowFocus: 'always',
  })

/** After a change of wages, cycles or debts. */
export function useRefreshSalary(): () => void {
  const cache = useQueryClient()
  const refreshFigures = useInvalidateDashboards()
  return () => {
    void cache.invalidateQueries({ queryKey: [SALARY_HEAD] })
    void refreshFigures()
    void refreshHeads(cache, 'expenses')
  }
}
