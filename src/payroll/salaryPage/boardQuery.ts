import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { useInvalidateDashboards } from '#/core/query/useInvalidateDashboards'
import type { SalaryBoardAnswer } from '../salaryBoard'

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

/** After a change of wages, cycles or debts. */
export function useRefreshSalary(): () => void {
  const cache = useQueryClient()
  const refreshFigures = useInvalidateDashboards()
  return () => {
    void refreshFigures()
    void refreshHeads(cache, 'salary', 'expenses')
  }
}
