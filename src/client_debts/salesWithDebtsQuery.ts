import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages, readInGroups } from '#/core/backend/requests'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import type { ClientDebt } from './clientDebts'

/** The sales that hold these debts of one client. Each stands in the first sale from its shift on; those of an older book stand in none. */
export function salesWithDebtsQuery(debts: readonly ClientDebt[]) {
  const ids = debts.map(({ id }) => id)
  return queryOptions({
    queryKey: queryKeys.cashLedger('sales-with-debts', ids),
    queryFn: async () => {
      const lent = await readInGroups(ids, (some) => {
        const standing = backendClient
          .from('cash_ledger')
          .select('branch_id, sana, amount')
          .is('reversed_at', null)
          .is('reversal_of_id', null)
        return standing.in('ref_id', some).throwOnError()
      })
      const shifts = lent.flatMap(({ data }) => data).sort((one, other) => one.sana.localeCompare(other.sana))
      const [first] = shifts
      if (!first) return []
      const sales = await fetchAllPages((from, to) => {
        const standing = backendClient.from('sales').select('sana').match({ branch_id: first.branch_id, is_deleted: false })
        return standing.gte('sana', first.sana).order('sana').range(from, to)
      })
      const sold = groupBy(shifts, ({ sana }) => sales.find((sale) => sale.sana >= sana)?.sana)
      return [...sold].flatMap(([day, parts]) => (day ? { day, amount: sumMoney(parts.map(({ amount }) => amount)) } : []))
    },
    enabled: ids.length > 0,
    staleTime: 0,
  })
}
