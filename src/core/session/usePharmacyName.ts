import { getPharmacyName, useTenantRecord } from './pharmacy'

/** The name that the device remembers, and a changed one as soon as it is known. */
export function usePharmacyName(): string {
  return useTenantRecord()?.pharmacy.name.trim() || getPharmacyName()
}
