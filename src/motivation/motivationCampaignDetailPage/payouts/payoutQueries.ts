/*
 * Describes how the payouts panel reads its data: payouts and sold units of a campaign, and an
 * employee's open loans. The two lists go through `fetchAllMotivationRows`, while the loans are
 * read in one request and reduced to a sum. The lists are read again on every mount, even if the
 * cache is still fresh.
 */
import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { fetchAllMotivationRows } from '../../motivationBalance'

/** The payouts of a campaign that count, the newest first. */
export const payoutsQuery = (campaignId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ payoutsOf: campaignId }),
    queryFn: async () => {
      // Passed on as a function, not as a finished request, so that `fetchAllMotivationRows` can
      // build the query itself.
      const read = () => {
        const payouts = backendClient.from('motivation_payouts').select('*').eq('campaign_id', campaignId).eq('is_deleted', false)
        return payouts.order('created_at', { ascending: false })
      }
      return (await fetchAllMotivationRows(read)).data
    },
    refetchOnMount: 'always',
  })

/** The units that an employee has sold, the latest first. */
export const soldUnitsQuery = (campaignId: string, employeeId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ unitsOf: campaignId, soldBy: employeeId }),
    queryFn: async () => {
      const read = () => {
        const units = backendClient.from('motivation_serials').select('id, serial_no, sold_at, sold_by, sale_id')
        const sold = units.eq('campaign_id', campaignId).eq('sold_by', employeeId).eq('status', 'sold')
        return sold.order('sold_at', { ascending: false })
      }
      return (await fetchAllMotivationRows(read)).data
    },
    refetchOnMount: 'always',
  })

/** What an employee still owes of his loans. */
export const openLoansQuery = (employeeId: string) =>
  queryOptions({
    queryKey: queryKeys.managerDebts('open', employeeId),
    // Loans paid off are left out by the filter; 30,000 and 20,000 still open give 50,000. With
    // `gcTime` 0 the sum leaves the cache once nothing uses it.
    queryFn: async () => {
      const loans = backendClient.from('employee_loans').select('qoldiq').eq('user_id', employeeId).eq('is_deleted', false)
      const { data } = await loans.gt('qoldiq', 0).throwOnError()
      return sumMoney(data.map(({ qoldiq }) => qoldiq))
    },
    gcTime: 0,
  })
