import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys } from '#/core/query/queryKeys'
import { fetchAllMotivationRows } from '../motivationBalance'

const NO_ID_CODE = '22P02'

/** Also a deleted one; null when there is none. */
export const campaignQuery = (id: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ campaign: id }),
    queryFn: async () => {
      const { data, error } = await backendClient.from('motivation_campaigns').select('*').eq('id', id).maybeSingle()
      if (error && error.code !== NO_ID_CODE) throw error
      return data
    },
    refetchOnMount: 'always',
  })

/** Its sales and returns, the newest first. */
export const campaignSalesQuery = (id: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ salesOf: id }),
    queryFn: async () => {
      const sales = await fetchAllMotivationRows(() =>
        backendClient.from('motivation_sales').select('*').eq('campaign_id', id).order('created_at', { ascending: false }),
      )
      const returns = await fetchAllMotivationRows(() =>
        backendClient.from('motivation_returns').select('*').eq('campaign_id', id).order('created_at', { ascending: false }),
      )
      return { sales: sales.data, returns: returns.data }
    },
    refetchOnMount: 'always',
  })
