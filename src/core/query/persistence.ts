import { type DehydratedState, dehydrate, hydrate, type Query, type QueryCacheNotifyEvent, type QueryClient } from '@tanstack/react-query'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import { DAY_MS } from '#/core/days'
import { deviceStore } from '#/core/deviceStore'
import { scheduleIdle } from '#/core/idle'
import { onLifecycle } from '#/core/lifecycle/lifecycle'
import { deleteSnapshot, getSnapshot, putSnapshot } from '#/core/offline/snapshots'
import { isShutOut, readCachedProfile, writeCachedProfile } from '#/core/session/profile'
import type { ChangedRows } from './changedRows'
import { queryClient } from './queryClient'
import { queryKeyHead, REFERENCE_QUERY_HEADS } from './queryKeys'

declare module '@tanstack/react-query' {
  interface Register {
    queryMeta: {
      /**
       * The answer stays on the device, so that the next start shows it at once, also without a network. For a home, and for what must be
       * known at the counter. A list of thousands of rows is left out.
       */
      isKept?: boolean
      /**
       * For a list from which forms choose that must work without a network: right after an update they get what the last release has kept.
       * What that one did not read of a row is taken from here.
       */
      newRow?: object
      /** A `RenewRows` of a long list: so an open page reads only what has changed. */
      renewRows?: (list: never, changed: ChangedRows) => Promise<unknown>
    }
  }
}

const SNAPSHOT_KEY = 'rq-cache'
const BUSTER = 'v3'
const MAX_AGE_MS = 7 * DAY_MS
const SAVE_DELAY_MS = 2000

/** The file of this code is named after all that the build holds. */
const BUILD = import.meta.url

type Lists = DehydratedState['queries']
type SavedCache = { buster: string; build?: string; timestamp: number; owner: string; clientState: DehydratedState; formerLists?: Lists }

/** For whom the answers in the cache are. */
let owner: string | null = null
/** What earlier releases have kept and this one has not read yet. */
let formerLists: Lists = []
let stopSaving = () => {}

/** The account of the stored session. In another role or branch, or while it is shut out, the backend answers it otherwise. */
function readOwner(): string | null {
  const userId = readStoredSessionUser()?.id
  if (!userId) return null
  const profile = readCachedProfile()
  return profile?.user_id === userId && !isShutOut(profile) ? `${userId} ${profile.role} ${profile.branch_id}` : userId
}

/**
 * Gives the cache to its owner, if there is one: at the start, and whenever the session or its profile changes.
 * What another one has read is gone before this one reads anything; what this one read in the last run comes back.
 */
export async function startQueryCachePersistence(client: QueryClient): Promise<void> {
  const newOwner = readOwner()
  if (newOwner === owner) return
  stopSaving()
  emptyMemory(client)
  owner = newOwner
  formerLists = []
  if (!newOwner) return
  void client.refetchQueries({ type: 'active' })
  const stop = keepSaving(client, newOwner)
  stopSaving = stop
  try {
    await restore(client, newOwner)
  } catch (error) {
    console.warn('[persist] cache persistence unavailable', error)
    stop()
    await deleteSnapshot(SNAPSHOT_KEY).catch(() => {})
  }
}

async function restore(client: QueryClient, forOwner: string): Promise<void> {
  const saved = (await getSnapshot<SavedCache>(SNAPSHOT_KEY))?.value
  if (!saved || owner !== forOwner) return
  if (!isUsable(saved, forOwner)) return deleteSnapshot(SNAPSHOT_KEY)
  const { build, clientState } = saved
  if (build === BUILD) hydrate(client, clientState)
  const lists = build === BUILD ? [] : clientState.queries.filter(({ meta }) => !meta?.isKept)
  formerLists = [...lists, ...(saved.formerLists ?? [])]
}

/** When a list that was lent was read: like one that never was, it is read anew as soon as that can be done, and not kept. */
const LENT = 0

/**
 * What another release has kept has the form that this one gave it, and a page might break on it at every start. So everything is read anew,
 * and only where that fails, for want of a network, some lists are lent.
 */
function lendFormerList(client: QueryClient, event: QueryCacheNotifyEvent): void {
  if (event.type !== 'updated' || event.action.type !== 'failed' || event.query.state.data !== undefined) return
  const { queryKey, queryHash, meta } = event.query
  const rows = formerLists.find((list) => list.queryHash === queryHash)?.state.data
  if (!meta?.newRow || !Array.isArray(rows)) return
  const complete = rows.map((row) => ({ ...meta.newRow, ...row }))
  client.setQueryData(queryKey, complete, { updatedAt: LENT })
}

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
    formerLists = formerLists.filter(({ queryKey }) => !client.getQueryState(queryKey)?.dataUpdatedAt)
    const state = { clientState: savedState(client), formerLists }
    const saved: SavedCache = { buster: BUSTER, build: BUILD, timestamp: Date.now(), owner: forOwner, ...state }
    putSnapshot(SNAPSHOT_KEY, saved).catch(() => {})
  }
  const stopWatching = client.getQueryCache().subscribe((event) => {
    lendFormerList(client, event)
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

/** A longer list would hold the phone up at each start, and at each change of whatever else is kept. */
const MOST_ROWS = 5000

/** Reference data, and what a home opens with. Each day may have answers of its own, so they go after a while. */
function isSaved(query: Query): boolean {
  const { data, dataUpdatedAt } = query.state
  const isLong = Array.isArray(data) && data.length > MOST_ROWS
  return isReferenceData(query) || (query.meta?.isKept === true && !isLong && Date.now() - dataUpdatedAt <= MAX_AGE_MS)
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
  deviceStore.remove('qx:rq-cache') // where earlier versions kept it
  writeCachedProfile(null)
  await deleteSnapshot(SNAPSHOT_KEY).catch(() => {})
}
