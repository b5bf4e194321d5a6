import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { readSetting } from '#/core/backend/settings'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { getCachedPharmacy } from './pharmacy'

export const PHARMACY_LOGO_BUCKET = 'pharmacy-logos'
export const LOGO_SETTING_KEY = 'pharmacy_logo'
const LOGO_CACHE_KEY = 'vl_logo'

/** The application's own logo, shown wherever no pharmacy logo is known. */
export const DEFAULT_LOGO_URL = '/logo.png'

export function logoPublicUrl(path: string): string {
  return backendClient.storage.from(PHARMACY_LOGO_BUCKET).getPublicUrl(path).data.publicUrl
}

export function getCachedLogoUrl(): string | undefined {
  const cached = readDeviceJson<{ ph?: string; url?: string }>(LOGO_CACHE_KEY)
  const pharmacyId = getCachedPharmacy()?.id
  const isOwn = !pharmacyId || !cached?.ph || cached.ph === pharmacyId
  return (isOwn && cached?.url) || undefined
}

export function setCachedLogoUrl(url: string | null): void {
  if (url) deviceStore.set(LOGO_CACHE_KEY, JSON.stringify({ ph: getCachedPharmacy()?.id, url }))
  else deviceStore.remove(LOGO_CACHE_KEY)
}

export const resolveLogoUrl = (url: string | null | undefined): string => url || DEFAULT_LOGO_URL

/** Where the logo lies in its bucket; null when the pharmacy has none. */
export async function readLogoPath(): Promise<string | null> {
  return (await readSetting<{ path?: string }>(LOGO_SETTING_KEY))?.path || null
}

async function readLogoUrl({ signal }: { signal: AbortSignal }): Promise<string | null> {
  try {
    const path = await readLogoPath()
    const url = path && logoPublicUrl(path)
    // Another account may have signed in while the answer was on its way.
    if (!signal.aborted) setCachedLogoUrl(url)
    return url
  } catch {
    // Without a network the pharmacy keeps the logo that it had.
    return getCachedLogoUrl() ?? null
  }
}

export const pharmacyLogoQuery = queryOptions({
  queryKey: ['pharmacy-logo'],
  queryFn: readLogoUrl,
  staleTime: 10 * 60_000,
})

export const usePharmacyLogo = () => useQuery({ ...pharmacyLogoQuery, placeholderData: getCachedLogoUrl })
