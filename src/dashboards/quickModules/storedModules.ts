import type { ModuleFavorites, ModuleUsage } from './quickModules'

const USAGE_KEY = 'qm_usage_v1'
const FAVORITES_KEY = 'qm_favorites_v1'
const STATE_KEY = 'qm_sheet_state_v1'

export const SHEET_STATES = ['closed', 'half', 'full'] as const
export type SheetState = (typeof SHEET_STATES)[number]

export function readStoredJson(key: string, fallback: unknown): unknown {
  try {
    return JSON.parse(localStorage.getItem(key) ?? '') as unknown
  } catch {
    return fallback
  }
}

export const writeStoredJson = (key: string, value: unknown): void => store(key, JSON.stringify(value))

function store(key: string, text: string): void {
  try {
    localStorage.setItem(key, text)
  } catch {
    // It works from memory until it is shown again.
  }
}

/** Whatever else may have been stored under the key counts as nothing. */
function readEntries(key: string): [string, unknown][] {
  const stored = readStoredJson(key, {})
  return stored && typeof stored === 'object' ? Object.entries(stored) : []
}

const isUsage = (entry: unknown): entry is ModuleUsage[string] => {
  const { count, lastUsed } = (entry ?? {}) as Record<string, unknown>
  return Number.isFinite(count) && Number.isFinite(lastUsed)
}

export const readUsage = (): ModuleUsage =>
  Object.fromEntries(readEntries(USAGE_KEY).filter((entry): entry is [string, ModuleUsage[string]] => isUsage(entry[1])))
export const storeUsage = (usage: ModuleUsage): void => writeStoredJson(USAGE_KEY, usage)

export const readFavorites = (): ModuleFavorites =>
  Object.fromEntries(readEntries(FAVORITES_KEY).filter((entry): entry is [string, true] => entry[1] === true))
export const storeFavorites = (favorites: ModuleFavorites): void => writeStoredJson(FAVORITES_KEY, favorites)

export function initialSheetState(): SheetState {
  try {
    const stored = localStorage.getItem(STATE_KEY)
    return SHEET_STATES.find((state) => state === stored) ?? 'half'
  } catch {
    return 'half'
  }
}
export const storeSheetState = (state: SheetState): void => store(STATE_KEY, state)
