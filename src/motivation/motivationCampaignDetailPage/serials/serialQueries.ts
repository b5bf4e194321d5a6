import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { queryKeys } from '#/core/query/queryKeys'

const UNITS_AT_ONCE = 1000
const NEWEST_ATTEMPTS = 100

/** The units that belong to a campaign now, and how many of its own have been moved to another branch. */
export const serialsQuery = (campaignId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ serialsOf: campaignId }),
    queryFn: async () => {
      const [units, moved] = await Promise.all([
        fetchAllPages(
          (from, to) =>
            backendClient.from('motivation_serials').select('*').eq('campaign_id', campaignId).order('serial_no').range(from, to),
          { pageSize: UNITS_AT_ONCE },
        ),
        backendClient
          .from('motivation_serials')
          .select('id', { count: 'exact', head: true })
          .eq('root_campaign_id', campaignId)
          .neq('campaign_id', campaignId)
          .throwOnError(),
      ])
      return { units, movedOut: moved.count ?? 0 }
    },
    refetchOnMount: 'always',
  })

/** Attempts to sell a unit that were refused, the newest first. */
export const fraudAttemptsQuery = (campaignId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ attemptsOf: campaignId }),
    queryFn: async () => {
      const attempts = backendClient.from('motivation_fraud_attempts').select('*').eq('campaign_id', campaignId)
      return (await attempts.order('created_at', { ascending: false }).limit(NEWEST_ATTEMPTS).throwOnError()).data
    },
    refetchOnMount: 'always',
  })

/** What happened to one unit, the oldest first. */
export const serialEventsQuery = (serialId: string) =>
  queryOptions({
    queryKey: queryKeys.motivation({ eventsOf: serialId }),
    queryFn: async () => {
      const events = backendClient.from('motivation_serial_events').select('*').eq('serial_id', serialId)
      return (await events.order('created_at').order('id').throwOnError()).data
    },
    refetchOnMount: 'always',
  })
