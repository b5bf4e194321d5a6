import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { toAmount } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { isDirector, isManagerOrDirector } from '#/core/session/roles'
import { useAuth } from '#/core/session/useAuth'

/** What the menu counts. Sums of money, and how many branches they belong to, are no problems of their own. */
const COUNTS = [
  'kamomad_kunlar',
  'transferlar',
  'savdosiz_kunlar',
  'kassa_minus',
  'muddati_otgan_qarz_soni',
  'katta_tolovlar',
  'ochirilgan_tolovlar',
  'ochirilgan_xarajatlar',
  'inkassatsiya_kunlar',
] as const

type SummaryField =
  | (typeof COUNTS)[number]
  | 'tasdiq_kutmoqda'
  | 'kamomad_summa'
  | 'muddati_otgan_qarz_filial'
  | 'muddati_otgan_qarz_summa'
  | 'inkassatsiya_summa'

/** An older backend may not know every field. */
export type MuammolarSummary = { [Field in SummaryField]?: number | null }

/** Resolutions wait for the director alone. */
export function countMuammolar(summary: MuammolarSummary, role: string | null | undefined): number {
  const waiting = isDirector(role) ? toAmount(summary.tasdiq_kutmoqda) : 0
  return COUNTS.reduce((count, field) => count + toAmount(summary[field]), waiting)
}

const summaryQuery = (userId: string) =>
  queryOptions({
    queryKey: queryKeys.muammolar(userId),
    queryFn: async (): Promise<MuammolarSummary> => {
      const { data } = await backendClient.rpc('muammolar_summary').throwOnError()
      if (!data || typeof data !== 'object' || Array.isArray(data)) throw new Error('Muammolar xulosasi olinmadi')
      return data
    },
    staleTime: 30_000,
    refetchInterval: 60_000,
    refetchOnMount: 'always',
  })

/** How many problems the branches of the signed-in director or manager have; nobody else has an answer. */
export function useMuammolarSummary() {
  const { profile } = useAuth()
  return useQuery({ ...summaryQuery(profile?.user_id ?? ''), enabled: isManagerOrDirector(profile?.role) })
}
