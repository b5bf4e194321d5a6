import type { PushPayload } from './deepLinks'
import { remember } from './pushState'

const LAST_ACTION_KEY = 'push_last_action'

/** Which tap has opened which page, for the diagnostics. */
export type PushActionRecord = { source: string; data: PushPayload; opened: string; at: string }

export function recordPushAction(source: string, data: PushPayload, opened: string | null): void {
  const record: PushActionRecord = { source, data, opened: opened ?? '', at: new Date().toISOString() }
  remember(LAST_ACTION_KEY, JSON.stringify(record))
}

export function getLastPushAction(): PushActionRecord | null {
  try {
    return JSON.parse(localStorage.getItem(LAST_ACTION_KEY) ?? 'null')
  } catch {
    return null
  }
}
