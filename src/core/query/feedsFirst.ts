import { type Query, QueryCache, type QueryOptions } from '@tanstack/react-query'
import { readStoredSessionUser } from '#/core/backend/storedSession'

// What changes before a feed stands is never told: a read that has left before then must be made again. So the feeds come first.

/** How long reads wait for a feed. */
const PATIENCE_MS = 1500
/** How long they wait where no figures stand yet. A long list waits on: read twice, it costs a slow phone most. */
const FIRST_PATIENCE_MS = 400

let opening = 0
let waiting: (() => void)[] = []
/** False once a feed has not come in time: then no read waits for another one, until one comes. */
let areExpected = true

/** For whoever opens a feed. The answer is called when it stands, and when it is given up. */
export function expectFeed(): (stands: boolean) => void {
  let isAwaited = areExpected
  if (isAwaited) opening += 1
  function stopWaiting() {
    if (isAwaited) opening -= 1
    isAwaited = false
    if (opening > 0) return
    for (const goOn of waiting) goOn()
    waiting = []
  }
  const timer = setTimeout(() => {
    areExpected = false
    stopWaiting()
  }, PATIENCE_MS)
  return (stands) => {
    if (stands) areExpected = true
    clearTimeout(timer)
    stopWaiting()
  }
}

async function waitForFeeds({ meta, state }: Query): Promise<void> {
  await undefined // a page opens its feeds and makes its reads at the same moment
  if (opening === 0 || !(isStart || meta?.renewRows)) return
  await new Promise<void>((goOn) => {
    waiting.push(goOn)
    if (state.data === undefined && !meta?.renewRows) setTimeout(goOn, FIRST_PATIENCE_MS)
  })
}

// The start ----------------------------------------------------------------------------------------------------------------

/** From the start on until the feed of all tables stands. */
let isStart = false
/** What that feed has told since: the pages' own feeds stand later, and learn here what they have missed. */
let told: { account: string | undefined; since: number; changes: Map<string, number> } | undefined

export const startFeed = {
  isExpected() {
    isStart = true
  },
  stands() {
    isStart = false
    told = { account: readStoredSessionUser()?.id, since: performance.now(), changes: new Map() }
  },
  tells: (table: string) => void told?.changes.set(table, performance.now()),
  ends() {
    isStart = false
    told = undefined
  },
}

/** For a feed that stands now: until when these tables may have changed without its telling. */
export function missedUntil(...tables: string[]): number {
  if (!told || told.account !== readStoredSessionUser()?.id) return performance.now()
  return Math.max(told.since, ...tables.map((table) => told?.changes.get(table) ?? 0))
}

// The reads ----------------------------------------------------------------------------------------------------------------

/** When the running read of a query has left, and when that which brought its answer. */
const running = new WeakMap<object, number>()
const answered = new WeakMap<object, number>()

export const feedsFirst: QueryOptions['behavior'] = {
  onFetch(context, query) {
    const { fetchFn } = context
    running.set(query, Number.POSITIVE_INFINITY)
    context.fetchFn = async () => {
      await waitForFeeds(query)
      running.set(query, performance.now())
      return fetchFn()
    }
  },
}

export const notingCache = new QueryCache({ onSuccess: (_, query) => void answered.set(query, running.get(query) ?? 0) })

/** Whether what the query answers, or is about to, was asked for after this moment. */
export function isAskedAfter(query: Query, moment: number): boolean {
  const asked = query.state.fetchStatus === 'fetching' ? running : answered
  return (asked.get(query) ?? 0) > moment
}
