import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys } from '#/core/query/queryKeys'

/** The distributors by name, also the archived ones. The kept list shows at once, but money is owed to those of now. */
export const suppliersFullQuery = queryOptions({
  queryKey: queryKeys.suppliersFull(),
  queryFn: async () => {
    const suppliers = backendClient.from('suppliers').select('*').eq('is_deleted', false)
    return (await suppliers.order('nom').throwOnError()).data
  },
  refetchOnMount: 'always',
})
