import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { DayKey } from '#/core/days'
import { toAmount } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { useToday } from '#/core/useToday'
import { useSmenaSanaPreview } from './useSmenaSanaPreview'

/** What a branch has moved in its second cash since its last sale. */
export type OpenShift = {
  since: DayKey
  moved: number
  soldOnCredit: number
}

const openShiftQuery = (branchId: string, day: DayKey) =>
  queryOptions({
    queryKey: queryKeys.cashLedgerBalances(branchId, 'open-shift', day),
    queryFn: async (): Promise<OpenShift | null> => {
      const { data } = await backendClient.rpc('ochiq_smena', { _branch_id: branchId }).throwOnError()
      const [shift] = data
      return shift ? { since: shift.sanadan, moved: toAmount(shift.harakat), soldOnCredit: toAmount(shift.nasiya) } : null
    },
    staleTime: 20_000,
    meta: { isKept: true },
  })

/** The takings of this shift lie in the drawer already, and the till knows only what was paid out of them. */
export function useOpenShift(branchId: string | null | undefined): OpenShift | undefined {
  const today = useToday()
  const { data: day = today, isKnown } = useSmenaSanaPreview(branchId, today)
  const { data } = useQuery({ ...openShiftQuery(branchId ?? '', day), enabled: Boolean(branchId) && isKnown })
  return data ?? undefined
}
