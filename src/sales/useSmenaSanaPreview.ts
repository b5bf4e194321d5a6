import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { addDays, type DayKey } from '#/core/days'
import { queryKeys } from '#/core/query/queryKeys'
import { useAuth } from '#/core/session/useAuth'
import { findWaitingSale, type WaitingSale, waitingSalesQuery } from './cash/waitingSales'

const POLL_MS = 30_000

/** The shift day that a record of this branch and day would get now. Everything that refreshes the sales refreshes it too. */
const smenaSanaPreviewQuery = (branchId: string, date: DayKey, uid: string) =>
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
  const isEnabled = enabled && Boolean(user && branchId && date)
  const { data: known, isError } = useQuery({
    ...smenaSanaPreviewQuery(branchId ?? '', date ?? '', user?.id ?? ''),
    enabled: isEnabled,
    refetchInterval: enabled && POLL_MS,
  })
  const { data: waiting = [] } = useQuery({ ...waitingSalesQuery, enabled: isEnabled })
  if (!isEnabled || !branchId || !date) return { data: undefined, isError: false, isKnown: false }
  const data = passWaitingSales(waiting, branchId, known ?? date)
  // A closed shift stays closed, also while nobody can be asked.
  return { data, isError: isError && data === date, isKnown: known !== undefined || data !== date }
}

/** A sale that waits on this device closes its day too: it goes out before what is entered after it. */
function passWaitingSales(waiting: readonly WaitingSale[], branchId: string, day: DayKey): DayKey {
  const sale = findWaitingSale(waiting, branchId, day)
  return sale && !sale.isBeingSaved ? passWaitingSales(waiting, branchId, addDays(day, 1)) : day
}
