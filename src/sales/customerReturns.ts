import { queryOptions, useQuery, useQueryClient } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { isTaken } from '#/core/backend/errors'
import type { DayKey } from '#/core/days'
import { sumMoney, toAmount } from '#/core/money'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'

type ReturnRow = Database['public']['Tables']['customer_returns']['Row']
export type CustomerReturn = Omit<ReturnRow, 'pharmacy_id' | 'is_deleted' | 'reserve_row'>
export type NewCustomerReturn = Pick<ReturnRow, 'branch_id' | 'sana' | 'created_by'> & {
  summa: unknown
  employee_id?: string | null
  izoh?: string | null
  sale_id?: string | null
  /** Made on the device by those who may have to try again: a return that arrived after all is not written twice. */
  id?: string
}

const FRESH_MS = 30_000
/** A backend that has not got the table yet. */
const MISSING_TABLE_CODES = ['42P01', 'PGRST205']

/** Whole so'm; 0 for what is no amount to pay back. */
export function parseReturnAmount(value: unknown): number {
  return Math.max(0, Math.round(toAmount(value)))
}

export function sumReturns(returns: readonly { summa: unknown }[]): number {
  return sumMoney(returns.map((entry) => entry.summa))
}

export function netAfterReturns(amount: unknown, returned: unknown): number {
  return sumMoney([amount, -toAmount(returned)])
}

/** The returns of a branch on one shift day, the oldest first. */
const customerReturnsQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.customerReturns(branchId, day),
    queryFn: async (): Promise<CustomerReturn[]> => {
      const { data, error } = await backendClient
        .from('customer_returns')
        .select('id, branch_id, sana, sent_day, summa, employee_id, izoh, sale_id, created_by, created_at')
        .eq('branch_id', branchId)
        .eq('sana', day)
        .eq('is_deleted', false)
        .order('created_at')
      if (!error) return data
      if (MISSING_TABLE_CODES.includes(error.code)) return []
      throw error
    },
    staleTime: FRESH_MS,
  })

export function useCustomerReturns(branchId: string | null | undefined, day: DayKey | null | undefined) {
  return useQuery({ ...customerReturnsQuery(branchId ?? '', day ?? ''), enabled: Boolean(branchId && day) })
}

type StoredReturn = Pick<ReturnRow, 'id' | 'sana'> & {
  /** What an earlier attempt had stored under this id. */
  earlier?: Pick<ReturnRow, 'branch_id' | 'summa' | 'employee_id' | 'izoh' | 'is_deleted'>
}

/** Answers the day under which the backend has stored the return, which may be a later shift; null when there was nothing to write. */
export async function createCustomerReturn(entry: NewCustomerReturn): Promise<StoredReturn | null> {
  const summa = parseReturnAmount(entry.summa)
  if (summa === 0) return null
  const { id, branch_id, sana, created_by } = entry
  const optional = { employee_id: entry.employee_id || null, izoh: entry.izoh?.trim() || null, sale_id: entry.sale_id || null }
  const insert = backendClient.from('customer_returns').insert({ ...(id && { id }), branch_id, sana, summa, created_by, ...optional })
  const { data, error, status } = await insert.select('id, sana').single()
  if (!error) return data
  if (!id || !isTaken(error)) throw Object.assign(error, { status })
  const found = backendClient.from('customer_returns').select('sana, branch_id, summa, employee_id, izoh, is_deleted').eq('id', id)
  const { sana: shiftDay, ...earlier } = (await found.single().throwOnError()).data
  return { id, sana: shiftDay, earlier }
}

/** After a return: it was paid out of the second cash. */
export function useInvalidateCustomerReturns(): () => Promise<void> {
  const client = useQueryClient()
  return () => refreshHeads(client, 'customer-returns', 'cash_ledger', 'cash_ledger_balances')
}
