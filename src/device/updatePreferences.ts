import { DAY_MS } from '#/core/days'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import { hasPassed } from '#/core/hasPassed'

// What the phone remembers of its updates. It belongs to the device, not to its user, and outlives a restart.

export const AUTO_UPDATE_KEYS = {
  enabled: 'qx_auto_update_enabled',
  lastCheck: 'qx_auto_update_last_check',
  snooze: 'qx_auto_update_snooze',
  ready: 'qx_auto_update_ready',
  lastSeen: 'qx_auto_update_last_seen_code',
} as const

export const AUTO_UPDATE_CHECK_INTERVAL_MS = 6 * 3600_000
export const UPDATE_SNOOZE_MS = DAY_MS

type Snooze = { code: number; until: number }
/** A release that was loaded, and where its file lies. */
type ReadyUpdate = { code: number; path: string }

function write(key: string, value: unknown): void {
  if (value == null) deviceStore.remove(key)
  else deviceStore.set(key, JSON.stringify(value))
}

export const isAutoUpdateEnabled = (): boolean => readDeviceJson(AUTO_UPDATE_KEYS.enabled) !== false
export const setAutoUpdateEnabled = (on: boolean): void => write(AUTO_UPDATE_KEYS.enabled, on)

export const isAutoUpdateCheckDue = (now = Date.now()): boolean =>
  hasPassed(AUTO_UPDATE_CHECK_INTERVAL_MS, readDeviceJson(AUTO_UPDATE_KEYS.lastCheck) ?? 0, now)
export const markAutoUpdateCheck = (now = Date.now()): void => write(AUTO_UPDATE_KEYS.lastCheck, now)

export function isUpdateSnoozed(code: number, now = Date.now()): boolean {
  const snooze = readDeviceJson<Snooze>(AUTO_UPDATE_KEYS.snooze)
  return snooze?.code === code && snooze.until > now && snooze.until <= now + UPDATE_SNOOZE_MS
}

/** One release at a time is put off. */
export const snoozeUpdate = (code: number, now = Date.now()): void =>
  write(AUTO_UPDATE_KEYS.snooze, { code, until: now + UPDATE_SNOOZE_MS })
export const endUpdateSnooze = (): void => write(AUTO_UPDATE_KEYS.snooze, null)

export const getReadyUpdate = (): ReadyUpdate | null => readDeviceJson(AUTO_UPDATE_KEYS.ready)
export const setReadyUpdate = (ready: ReadyUpdate | null): void => write(AUTO_UPDATE_KEYS.ready, ready)

export const getLastSeenUpdateCode = (): number | null => readDeviceJson(AUTO_UPDATE_KEYS.lastSeen)
export const setLastSeenUpdateCode = (code: number): void => write(AUTO_UPDATE_KEYS.lastSeen, code)
