export type CachedPharmacy = {
  /** Empty after a fresh registration, until the pharmacy's record has been read. */
  id: string
  name: string
  code: string
  director?: string
}

const TENANT_CACHE_KEY = 'vl_pharmacy'
const PRODUCT_NAME = 'Volmira'

export function saveCachedPharmacy(pharmacy: CachedPharmacy): void {
  try {
    localStorage.setItem(TENANT_CACHE_KEY, JSON.stringify(pharmacy))
  } catch {
    // without storage the name is simply not remembered
  }
}

export function getCachedPharmacy(): CachedPharmacy | null {
  try {
    return JSON.parse(localStorage.getItem(TENANT_CACHE_KEY) ?? 'null')
  } catch {
    return null
  }
}

export function getPharmacyName(): string {
  return getCachedPharmacy()?.name?.trim() || PRODUCT_NAME
}

export function getDirectorName(): string {
  return getCachedPharmacy()?.director?.trim() ?? ''
}
