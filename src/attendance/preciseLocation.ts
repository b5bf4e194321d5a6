import { checkLocationPermissions, getPlatform, type LocationPermissionStatus, requestPreciseLocationPermission } from './locationAccuracy'
import { withNativeTimeout } from './nativeTimeout'

/** Tells the page around that its user needs help with the settings of his phone. */
export const PRECISE_LOCATION_GUIDANCE_EVENT = 'attendance:precise-location-guidance'

let running: Promise<LocationPermissionStatus | null> | undefined

/** Sees to it that Android gives the exact position. Null elsewhere, and when the phone does not answer. */
export async function ensurePreciseLocation(): Promise<LocationPermissionStatus | null> {
  if (getPlatform() !== 'android') return null
  running ??= ensure().finally(() => {
    running = undefined
  })
  return running
}

async function ensure(): Promise<LocationPermissionStatus | null> {
  let status = await withNativeTimeout(checkLocationPermissions()).catch(() => null)
  if (status?.precise === false) status = await requestPreciseLocationPermission().catch(() => status)
  if (status && (status.precise === false || status.foreground === 'denied')) {
    window.dispatchEvent(new Event(PRECISE_LOCATION_GUIDANCE_EVENT))
  }
  return status
}
