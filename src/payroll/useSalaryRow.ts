import { useQuery } from '@tanstack/react-query'
import { buildSalaryBoard } from './salaryBoard'
import { salaryBoardQuery } from './salaryPage/boardQuery'

/** What the salary board says of one employee. Without a row he is not on it. */
export function useSalaryRow(userId: string | null | undefined, branchId: string | null, enabled = true) {
  const { data, isError, isLoading } = useQuery({ ...salaryBoardQuery(branchId), enabled })
  const row = enabled && data ? buildSalaryBoard(data).find(({ emp }) => emp.user_id === userId) : undefined
  return { row, today: data?.today ?? '', isError, isLoading }
}
