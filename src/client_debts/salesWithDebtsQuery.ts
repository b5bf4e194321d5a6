import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { readInGroups } from '#/core/backend/requests'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import type { ClientDebt } from './clientDebts'

/** The sales that hold these debts: of each the first one from its shift on. Some are in none yet, and those of an older book never were. */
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
      const sold = await Promise.all(
        lent.flatMap(({ data }) =>
          data.map(async ({ branch_id, sana, amount }) => {
            const sales = backendClient.from('sales').select('sana').match({ branch_id, is_deleted: false }).gte('sana', sana)
            return (await sales.order('sana').limit(1).throwOnError()).data.map((sale) => ({ day: sale.sana, amount }))
          }),
        ),
      )
      return [...groupBy(sold.flat(), ({ day }) => day)].map(([day, parts]) => ({
        day,
        amount: sumMoney(parts.map(({ amount }) => amount)),
      }))
    },
    enabled: ids.length > 0,
    staleTime: 0,
  })
}
