import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { useAuth } from '#/core/session/useAuth'

const POLL_MS = 30_000

/** The shift day that a record of this branch and day would get now. Everything that refreshes the sales refreshes it too. */
export const smenaSanaPreviewQuery = (branchId: string, date: DayKey, uid: string) =>
  queryOptions({
    queryKey: queryKeys.sales({ scope: 'smena-preview', branchId, date, uid }),
    queryFn: async (): Promise<DayKey | null> => {
      const { data } = await backendClient.rpc('smena_sana_preview', { _branch_id: branchId, _sana: date }).throwOnError()
      return data
    },
    staleTime: 0,
    retry: 1,
  })

export function useSmenaSanaPreview(branchId: string | null | undefined, date: DayKey | null | undefined, enabled = true) {
  const { user } = useAuth()
  return useQuery({
    ...smenaSanaPreviewQuery(branchId ?? '', date ?? '', user?.id ?? ''),
    enabled: enabled && Boolean(user && branchId && date),
    refetchInterval: enabled && POLL_MS,
  })
}
