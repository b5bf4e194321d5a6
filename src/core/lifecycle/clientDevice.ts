import { deviceStore } from '#/core/deviceStore'
import { uuid } from '#/core/uuid'

export const DEVICE_ID_KEY = 'qx_device_id'
/** A colon and the user's id follow: the device reports its version once a day for each user. */
export const APP_CLIENT_REPORTED_KEY = 'qx_app_client_reported'
export const REMOTE_CONFIG_REFRESH_MS = 5 * 60_000

const TABLET_SIDE = 600

/** An id of this installation: it stays as long as its local storage is kept. */
export function keepId(key: string): string {
  const known = deviceStore.get(key)
  if (known) return known
  const id = uuid()
  deviceStore.set(key, id)
  return id
}

export const getClientDeviceId = (): string => keepId(DEVICE_ID_KEY)

export function isTabletScreen(): boolean {
  if (typeof window === 'undefined') return false
  const width = window.screen?.width || window.innerWidth
  const height = window.screen?.height || window.innerHeight
  return Math.min(width, height) >= TABLET_SIDE
}
