import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import type { PushPayload } from './deepLinks'

const LAST_ACTION_KEY = 'push_last_action'

/** Which tap has opened which page, for the diagnostics. */
export type PushActionRecord = { source: string; data: PushPayload; opened: string; at: string }

export function recordPushAction(source: string, data: PushPayload, opened: string | null): void {
  const record: PushActionRecord = { source, data, opened: opened ?? '', at: new Date().toISOString() }
  deviceStore.set(LAST_ACTION_KEY, JSON.stringify(record))
}

export const getLastPushAction = () => readDeviceJson<PushActionRecord>(LAST_ACTION_KEY)
