import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'

export const RECENT_SEARCHES_KEY = 'gs.recent'
export const PINNED_SEARCHES_KEY = 'gs.pins'

/** People search for clients by name and phone: the next user of this phone must not read that. */
const own = (key: string) => `${key}:${readStoredSessionUser()?.id}`

function read(key: string): string[] {
  const list = readDeviceJson<unknown>(own(key))
  return Array.isArray(list) ? list.filter((entry) => typeof entry === 'string') : []
}

const write = (key: string, list: string[]) => deviceStore.set(own(key), JSON.stringify(list))

const same = (a: string, b: string) => a.toLowerCase() === b.toLowerCase()

export const getRecentSearches = () => read(RECENT_SEARCHES_KEY)
export const getPinnedSearches = () => read(PINNED_SEARCHES_KEY)

export function addRecentSearch(typed: string): void {
  const text = typed.trim()
  if (text.length < 2) return
  write(RECENT_SEARCHES_KEY, [text, ...getRecentSearches().filter((entry) => !same(entry, text))].slice(0, 10))
}

export function clearRecentSearches(): void {
  deviceStore.remove(own(RECENT_SEARCHES_KEY))
}

export function isPinnedSearch(typed: string): boolean {
  return getPinnedSearches().some((entry) => same(entry, typed.trim()))
}

export function togglePinnedSearch(typed: string): void {
  const text = typed.trim()
  if (!text) return
  const others = getPinnedSearches().filter((entry) => !same(entry, text))
  write(PINNED_SEARCHES_KEY, isPinnedSearch(text) ? others : [text, ...others].slice(0, 20))
}
