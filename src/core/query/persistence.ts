import {
  type DehydratedState,
  dehydrate,
  hashKey,
  hydrate,
  type Query,
  type QueryCacheNotifyEvent,
  type QueryClient,
} from '@tanstack/react-query'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { deviceStore } from '#/core/deviceStore'
import { scheduleIdle } from '#/core/idle'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { deleteSnapshot, getSnapshot, putSnapshot } from '#/core/offline/snapshots'
import { readCachedProfile, writeCachedProfile } from '#/core/session/profile'
import type { ChangedRows } from './changedRows'
import { queryClient } from './queryClient'
import { queryKeyHead, queryKeys, REFERENCE_QUERY_HEADS } from './queryKeys'

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: {
      /**
       * The answer stays on the device, so that the next start shows it at once, also without a network. For a home, and for what must be
       * known at the counter.
       */
      isKept?: boolean
      /** A `RenewRows` of a long list: so an open page reads only what has changed. */
      renewRows?: (list: never, changed: ChangedRows) => Promise<unknown>
    }
  }
}

const SNAPSHOT_KEY = 'rq-cache'
/** What the release before this one has kept. */
const EARLIER_KEY = 'rq-cache-earlier'
const BUSTER = 'v3'
const MAX_AGE_MS = 7 * 24 * 60 * 60_000
const SAVE_DELAY_MS = 2000

/** The file of this code is named after all that the build holds. */
const BUILD = import.meta.url

type SavedCache = { buster: string; build?: string; timestamp: number; owner: string; clientState: DehydratedState }

/** For whom the answers in the cache are. */
let owner: string | null = null
let stopSaving = () => {}
let stopLending = () => {}

/** The account of the stored session. In another role or branch the backend answers it otherwise. */
function readOwner(): string | null {
  const userId = readStoredSessionUser()?.id
  if (!userId) return null
  const profile = readCachedProfile()
  return profile?.user_id === userId ? `${userId} ${profile.role} ${profile.branch_id}` : userId
}

/**
 * Gives the cache to its owner, if there is one: at the start, and whenever the session or its profile changes.
 * What another one has read is gone before this one reads anything; what this one read in the last run comes back.
 */
export async function startQueryCachePersistence(client: QueryClient): Promise<void> {
  const newOwner = readOwner()
  if (newOwner === owner) return
  stopSaving()
  stopLending()
  emptyMemory(client)
  owner = newOwner
  if (!newOwner) return
  void client.refetchQueries({ type: 'active' })
  const stop = keepSaving(client, newOwner)
  stopSaving = stop
  try {
    await restore(client, newOwner)
  } catch (error) {
    console.warn('[persist] cache persistence unavailable', error)
    stop()
    await deleteSnapshots().catch(() => {})
  }
}

const deleteSnapshots = () => Promise.all([SNAPSHOT_KEY, EARLIER_KEY].map(deleteSnapshot))

async function restore(client: QueryClient, forOwner: string): Promise<void> {
  const saved = await readSaved(SNAPSHOT_KEY, forOwner)
  if (saved?.build === BUILD) hydrate(client, saved.clientState)
  else if (saved) await putSnapshot(EARLIER_KEY, saved)
  const earlier = await readSaved(EARLIER_KEY, forOwner)
  if (earlier) stopLending = lendLists(client, earlier.clientState)
}

async function readSaved(key: string, forOwner: string): Promise<SavedCache | undefined> {
  const saved = (await getSnapshot<SavedCache>(key))?.value
  if (owner !== forOwner) return
  if (saved && isUsable(saved, forOwner)) return saved
  await deleteSnapshot(key)
}

/** They are whole pages, and made for those of their release. */
const PAGES = new Set([queryKeys.usersPage(), queryKeys.branchCards()].map(hashKey))

/**
 * What another release has kept has the form that this one gave it: a page might break on it at every start. So everything is read anew.
 * Only where that fails, for want of a network, the forms choose from the old lists. They are never kept as lists of this release.
 */
function lendLists(client: QueryClient, { queries }: DehydratedState): () => void {
  const lists = new Map(
    queries.flatMap(({ meta, queryHash, state }) => (meta?.isKept || PAGES.has(queryHash) ? [] : [[queryHash, state.data]])),
  )
  return client.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.action.type !== 'failed' || event.query.state.data !== undefined) return
    client.setQueryData(event.query.queryKey, lists.get(event.query.queryHash), { updatedAt: LENT })
  })
}

/** When a list that was lent was read: like one that never was, it is read anew as soon as that can be done. */
const LENT = 0

function isUsable(saved: SavedCache, forOwner: string): boolean {
  return saved.buster === BUSTER && Date.now() - saved.timestamp <= MAX_AGE_MS && saved.owner === forOwner
}

/** Writes once for a burst of changes, when the page is idle, and always the state at the moment of writing. Returns the way out. */
function keepSaving(client: QueryClient, forOwner: string): () => void {
  let isChanged = false
  function save() {
    if (!isChanged) return
    isChanged = false
    // Another tab may have signed out or changed the user meanwhile.
    if (readOwner() !== forOwner) return
    const saved: SavedCache = { buster: BUSTER, build: BUILD, timestamp: Date.now(), owner: forOwner, clientState: savedState(client) }
    putSnapshot(SNAPSHOT_KEY, saved).catch(() => {})
  }
  const stopWatching = client.getQueryCache().subscribe((event) => {
    if (!changesSavedCache(event)) return
    // The application may end right after a write, and the next start must not take the old answer for a fresh one.
    if (event.type === 'updated' && event.action.type === 'invalidate' && isReferenceData(event.query)) setTimeout(save)
    if (isChanged) return
    isChanged = true
    setTimeout(() => scheduleIdle(save), SAVE_DELAY_MS)
  })
  // A phone may end the application while it is in the background.
  const stopListening = onLifecycle((event) => {
    if (event === 'pause') save()
  })
  return () => {
    isChanged = false
    stopWatching()
    stopListening()
  }
}

function changesSavedCache(event: QueryCacheNotifyEvent): boolean {
  return (event.type === 'updated' || event.type === 'removed') && isSaved(event.query)
}

function isReferenceData(query: Query): boolean {
  return REFERENCE_QUERY_HEADS.has(queryKeyHead(query.queryKey))
}

/** Reference data, and what a home opens with. Each day may have answers of its own, so they go after a while. */
function isSaved(query: Query): boolean {
  return isReferenceData(query) || (query.meta?.isKept === true && Date.now() - query.state.dataUpdatedAt <= MAX_AGE_MS)
}

/** The last good answers. One that could not be renewed without a network stays, else the next start would find nothing. */
function savedState(client: QueryClient): DehydratedState {
  const state = dehydrate(client, {
    shouldDehydrateMutation: () => false,
    shouldDehydrateQuery: (query) => isSaved(query) && query.state.dataUpdatedAt !== LENT,
  })
  for (const query of state.queries) {
    query.state = { ...query.state, status: 'success', fetchStatus: 'idle', error: null, fetchFailureCount: 0, fetchFailureReason: null }
    if (!query.meta?.isKept) continue
    // Money changes all day: the next start shows what is kept, and reads it anew.
    query.state.isInvalidated = true
    query.meta = { isKept: true } // the device keeps no functions
  }
  return state
}

/** A query that a screen still shows is emptied, not removed: the screen would go on showing what it held. */
function emptyMemory(client: QueryClient): void {
  client.removeQueries({ type: 'inactive' })
  for (const query of client.getQueryCache().getAll()) {
    query.reset()
    // A list that began with rows of a longer one would begin with them again.
    query.setState({ data: undefined, dataUpdatedAt: 0, status: 'pending' })
  }
  client.getMutationCache().clear()
}

/** Nothing that the last user has read stays, neither in memory nor on the device. */
export async function clearQueryCache(): Promise<void> {
  emptyMemory(queryClient)
  await stopQueryCachePersistence()
}

/** Ends the saving until the next sign-in, and deletes what was saved. */
export async function stopQueryCachePersistence(): Promise<void> {
  owner = null
  stopSaving()
  stopLending()
  deviceStore.remove('qx:rq-cache') // where earlier versions kept it
  writeCachedProfile(null)
  await deleteSnapshots().catch(() => {})
}
