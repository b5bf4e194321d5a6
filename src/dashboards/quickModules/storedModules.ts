import { deviceStore, readDeviceJson } from '#/core/deviceStore'
import type { ModuleFavorites, ModuleUsage } from './quickModules'

const USAGE_KEY = 'qm_usage_v1'
const FAVORITES_KEY = 'qm_favorites_v1'
const STATE_KEY = 'qm_sheet_state_v1'

export const SHEET_STATES = ['closed', 'half', 'full'] as const
export type SheetState = (typeof SHEET_STATES)[number]

/** Whatever else may have been stored under the key counts as nothing. */
function readEntries(key: string): [string, unknown][] {
  const stored = readDeviceJson<unknown>(key)
  return stored && typeof stored === 'object' ? Object.entries(stored) : []
}

const isUsage = (entry: unknown): entry is ModuleUsage[string] => {
  const { count, lastUsed } = (entry ?? {}) as Record<string, unknown>
  return Number.isFinite(count) && Number.isFinite(lastUsed)
}

export const readUsage = (): ModuleUsage =>
  Object.fromEntries(readEntries(USAGE_KEY).filter((entry): entry is [string, ModuleUsage[string]] => isUsage(entry[1])))
export const storeUsage = (usage: ModuleUsage) => deviceStore.set(USAGE_KEY, JSON.stringify(usage))

export const readFavorites = (): ModuleFavorites =>
  Object.fromEntries(readEntries(FAVORITES_KEY).filter((entry): entry is [string, true] => entry[1] === true))
export const storeFavorites = (favorites: ModuleFavorites) => deviceStore.set(FAVORITES_KEY, JSON.stringify(favorites))

export function initialSheetState(): SheetState {
  const stored = deviceStore.get(STATE_KEY)
  return SHEET_STATES.find((state) => state === stored) ?? 'half'
}
export const storeSheetState = (state: SheetState) => deviceStore.set(STATE_KEY, state)
