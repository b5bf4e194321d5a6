import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { useAuth } from './useAuth'

export type CachedPharmacy = {
  /** Empty after a fresh registration, until the pharmacy's record has been read. */
  id: string
  name: string
  code: string
  director?: string
}

export type TenantRecord = Pick<
  Database['public']['Tables']['pharmacies']['Row'],
  'id' | 'code' | 'name' | 'inn' | 'director_name' | 'phone'
>

const TENANT_CACHE_KEY = 'vl_pharmacy'
const PRODUCT_NAME = 'Volmira'

export const saveCachedPharmacy = (pharmacy: CachedPharmacy) => deviceStore.set(TENANT_CACHE_KEY, JSON.stringify(pharmacy))
export const getCachedPharmacy = () => readDeviceJson<CachedPharmacy>(TENANT_CACHE_KEY)

export function getPharmacyName(): string {
  return getCachedPharmacy()?.name?.trim() || PRODUCT_NAME
}

export function getDirectorName(): string {
  return getCachedPharmacy()?.director?.trim() ?? ''
}

function updateCachedPharmacy({ id, name, code, director_name }: TenantRecord): void {
  const cached = getCachedPharmacy()
  if (cached?.id === id && cached.name === name && cached.director === director_name) return
  saveCachedPharmacy({ id, name, code, director: director_name })
}

export const tenantRecordQuery = (userId: string | undefined) =>
  queryOptions({
    queryKey: ['volmira', 'pharmacy', userId ?? 'none'],
    queryFn: async ({ signal }): Promise<{ pharmacy: TenantRecord } | null> => {
      const columns = 'id, code, name, inn, director_name, phone'
      const { data } = await backendClient.from('pharmacies').select(columns).maybeSingle().throwOnError()
      if (!data) return null
      // Another account may have signed in while the answer was on its way.
      if (!signal.aborted) updateCachedPharmacy(data)
      return { pharmacy: data }
    },
    enabled: userId !== undefined,
    staleTime: 60_000,
    refetchInterval: 5 * 60_000,
  })

/** The signed-in user's pharmacy. While a screen uses it, the names that work without a network stay current. */
export function useTenantRecord(): { pharmacy: TenantRecord } | undefined {
  const userId = useAuth().user?.id
  return useQuery(tenantRecordQuery(userId)).data ?? undefined
}
