import { queryOptions, useQueryClient } from '@tanstack/react-query'
import { useEffect } from 'react'
import type { DateRange } from '#/core/days'
import { sumMoney } from '#/core/money'
import { watchTable } from '#/core/query/changeFeed'
import { invalidateKeys } from '#/core/query/tableKeys'
import { supplierBalances } from '#/suppliers/supplierDebt'
import { fetchSupplierTxTotals } from '#/suppliers/supplierTxTotals'
import { fetchReportRows, fetchSuppliers } from '../periodRows'

const KEY = 'reports'

/** One read for each period and branch: whichever answer comes first, the page shows that of its own choice. */
export const reportQuery = ({ from, to }: DateRange, branchId?: string) =>
  queryOptions({
    queryKey: [KEY, from, to, branchId ?? null],
    queryFn: async () => {
      const ofBranch = fetchReportRows({ from, to, branchIds: branchId ? [branchId] : [] })
      const [rows, supplierDebt] = await Promise.all([ofBranch, fetchSupplierDebt()])
      return { rows, supplierDebt }
    },
  })

/** What all branches owe today to the distributors that they settle with as they go. */
async function fetchSupplierDebt(): Promise<number> {
  const [suppliers, totals] = await Promise.all([fetchSuppliers(), fetchSupplierTxTotals()])
  const debtors = suppliers.filter(({ supplier_type, archived_at }) => supplier_type === 'expense_based' && !archived_at)
  return sumMoney([...supplierBalances(debtors, totals).values()].map(({ debt }) => debt))
}

/** Sales and expenses come in all day, in every branch. */
export function useLiveReport(): void {
  const client = useQueryClient()
  useEffect(() => {
    const watch = (table: 'sales' | 'expenses', name: string) =>
      watchTable(`reports-${table}-rt`, { table }, () => {
        console.debug(`[Reports] ${name} table changed — refreshing`)
        invalidateKeys(client, [[KEY]])
      })
    const ends = [watch('sales', 'Sales'), watch('expenses', 'Expenses')]
    return () => {
      for (const end of ends) end()
    }
  }, [client])
}
