import { type DehydratedState, dehydrate, hydrate, type Query, type QueryCacheNotifyEvent, type QueryClient } from '@tanstack/react-query'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { deleteSnapshot, getSnapshot, putSnapshot } from '#/core/offline/snapshots'
import { readStoredSessionUser } from '#/core/session/storedSession'
import { queryClient } from './queryClient'
import { queryKeyHead, REFERENCE_QUERY_HEADS } from './queryKeys'

const SNAPSHOT_KEY = 'rq-cache'
const BUSTER = 'v2'
const MAX_AGE_MS = 7 * 24 * 60 * 60_000
const SAVE_DELAY_MS = 2000

type SavedCache = { buster: string; timestamp: number; userId: string; clientState: DehydratedState }

/** The account whose data the cache holds. Without one nothing is written to the device. */
let owner: string | null = null
let pendingSave: ReturnType<typeof setTimeout> | undefined

/** Puts the reference data of the last run back into the cache, and from then on keeps it on the device. */
export async function startQueryCachePersistence(client: QueryClient): Promise<void> {
  owner = readStoredSessionUser()?.id ?? null
  try {
    await restore(client)
  } catch (error) {
    console.warn('[persist] cache persistence unavailable', error)
    await deleteSnapshot(SNAPSHOT_KEY).catch(() => {})
    return
  }
  client.getQueryCache().subscribe((event) => {
    if (changesSavedCache(event)) saveSoon(client)
  })
  // A phone may end the application while it is in the background.
  onLifecycle((event) => {
    if (event === 'pause' && pendingSave) save(client)
  })
}

async function restore(client: QueryClient): Promise<void> {
  const saved = (await getSnapshot(SNAPSHOT_KEY))?.value as SavedCache | undefined
  if (!saved) return
  if (isUsable(saved, Date.now())) hydrate(client, saved.clientState)
  else await deleteSnapshot(SNAPSHOT_KEY)
}

function isUsable(saved: SavedCache, now: number): boolean {
  return saved.buster === BUSTER && now - saved.timestamp <= MAX_AGE_MS && owner !== null && saved.userId === owner
}

function changesSavedCache(event: QueryCacheNotifyEvent): boolean {
  return (event.type === 'updated' || event.type === 'removed') && isReferenceData(event.query)
}

function isReferenceData(query: Query): boolean {
  return REFERENCE_QUERY_HEADS.has(queryKeyHead(query.queryKey))
}

/** One write for a burst of changes: it always takes the state at the moment of writing. */
function saveSoon(client: QueryClient): void {
  pendingSave ??= setTimeout(() => save(client), SAVE_DELAY_MS)
}

function save(client: QueryClient): void {
  clearTimeout(pendingSave)
  pendingSave = undefined
  // Another tab may have signed out or changed the user meanwhile.
  if (owner === null || readStoredSessionUser()?.id !== owner) return
  const saved: SavedCache = { buster: BUSTER, timestamp: Date.now(), userId: owner, clientState: savedState(client) }
  putSnapshot(SNAPSHOT_KEY, saved).catch(() => {})
}

/** The last good answers. One that could not be renewed without a network stays, else the next start would find nothing. */
function savedState(client: QueryClient): DehydratedState {
  const state = dehydrate(client, {
    shouldDehydrateMutation: () => false,
    shouldDehydrateQuery: (query) => isReferenceData(query) && query.state.data !== undefined,
  })
  for (const query of state.queries) {
    query.state = { ...query.state, status: 'success', fetchStatus: 'idle', error: null, fetchFailureCount: 0, fetchFailureReason: null }
  }
  return state
}

/**
 * Names the account that the cache serves from now on, before anything is read for it. Another account than the last one
 * finds an empty cache, and what is on screen is read again. After a sign-out this starts the saving again.
 */
export function setQueryCacheOwner(userId: string): void {
  if (userId === owner) return
  void clearQueryCache()
  owner = userId
  void queryClient.refetchQueries({ type: 'active' })
}

/** Nothing that the last user has read stays, neither in memory nor on the device. */
export async function clearQueryCache(): Promise<void> {
  const cache = queryClient.getQueryCache()
  queryClient.removeQueries({ type: 'inactive' })
  // A query that a screen still shows is emptied, not removed: the screen would go on showing what it held.
  for (const query of cache.getAll()) query.reset()
  queryClient.getMutationCache().clear()
  await stopQueryCachePersistence()
}

/** Ends the saving until the next account is named, and deletes what was saved. */
export async function stopQueryCachePersistence(): Promise<void> {
  owner = null
  clearTimeout(pendingSave)
  pendingSave = undefined
  try {
    localStorage.removeItem('qx:rq-cache') // where earlier versions kept it
    localStorage.removeItem('qx:profile:v1')
  } catch {
    // nothing stored, nothing to forget
  }
  await deleteSnapshot(SNAPSHOT_KEY).catch(() => {})
}
