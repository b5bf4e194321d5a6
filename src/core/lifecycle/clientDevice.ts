import { deviceStore } from '#/core/deviceStore'
import { uuid } from '#/core/uuid'

export const DEVICE_ID_KEY = 'qx_device_id'
/** A colon and the user's id follow: the device reports its version once a day for each user. */
export const APP_CLIENT_REPORTED_KEY = 'qx_app_client_reported'
export const REMOTE_CONFIG_REFRESH_MS = 5 * 60_000

const TABLET_SIDE = 600

/** Stays the same as long as the installation keeps its local storage. */
export function getClientDeviceId(): string {
  const known = deviceStore.get(DEVICE_ID_KEY)
  if (known) return known
  const id = uuid()
  deviceStore.set(DEVICE_ID_KEY, id)
  return id
}

export function isTabletScreen(): boolean {
  if (typeof window === 'undefined') return false
  const width = window.screen?.width || window.innerWidth
  const height = window.screen?.height || window.innerHeight
  return Math.min(width, height) >= TABLET_SIDE
}
