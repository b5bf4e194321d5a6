import { messageOf, TimeoutError, withTimeout } from './backend/requests'
import { onLifecycle } from './lifecycle/lifecycle'
import { probeBackendHealth } from './offline/online'
import { queryClient } from './query/queryClient'

type Loader = () => Promise<unknown>

const priorityLoaders: Loader[] = []
const normalLoaders: Loader[] = []
const failedLoaders: Loader[] = []
let isWarmingUp = false
let isWalking = false
/** How many pieces somebody waits for. */
let awaited = 0

/** Adds code that loads on first use to the idle warm-up. It may come late: a page's code brings that of its dialogs along. */
export function joinWarmUp(loader: Loader, priority = false): void {
  ;(priority ? priorityLoaders : normalLoaders).push(loader)
  if (isWarmingUp) walk()
}

/** Loads all late code, one piece in an idle moment, so that it opens at once and also when the network has gone. */
export function warmUpRouteChunks(): void {
  if (isWarmingUp) return
  isWarmingUp = true
  setTimeout(walk, 800)
  onLifecycle((event) => {
    if (event !== 'online' && event !== 'resume') return
    normalLoaders.push(...failedLoaders.splice(0))
    walk()
  })
}

function walk(): void {
  if (isWalking) return
  isWalking = true
  afterFigures(loadNext)
}

function loadNext(): void {
  const loader = priorityLoaders.shift() ?? normalLoaders.shift()
  isWalking = loader !== undefined
  loader?.()
    .catch(() => failedLoaders.push(loader))
    .finally(() => afterFigures(loadNext))
}

const LOOK_EVERY_MS = 300

/**
 * Runs the work in an idle moment. On a slow phone it would share the network with code that somebody waits for, and with what the page
 * reads: so it comes after them, but reads hold it up for some seconds only.
 */
export function afterFigures(work: () => void, patienceMs = 4000): void {
  const isWaiting = !isWarmingUp || queryClient.isFetching() > 0
  if (awaited > 0 || (isWaiting && patienceMs > 0)) setTimeout(() => afterFigures(work, patienceMs - LOOK_EVERY_MS), LOOK_EVERY_MS)
  else whenIdle(work)
}

function whenIdle(work: () => void): void {
  if ('requestIdleCallback' in globalThis) requestIdleCallback(work, { timeout: 1200 })
  else setTimeout(work, 40)
}

/** An answer gets as long: a browser opens six connections, and while all of them bring code the question waits. */
const ASK_EVERY_MS = 30_000
/** By then its connection is dead, although the network is well. */
const MOST_QUESTIONS = 6

/**
 * Loads what somebody waits for. On a slow network that takes minutes, and nothing tells how much has come. So it is given up when the
 * backend does not answer either.
 */
export function loadInTime<Code>(load: () => Promise<Code>): Promise<Code> {
  awaited++
  return untilSilence(load()).finally(() => awaited--)
}

async function untilSilence<Code>(code: Promise<Code>, questions = MOST_QUESTIONS): Promise<Code> {
  try {
    return await withTimeout(code, ASK_EVERY_MS, 'code')
  } catch (error) {
    if (!(error instanceof TimeoutError) || questions === 1) throw error
    const isThere = Promise.race([code.then(() => true), probeBackendHealth(ASK_EVERY_MS)])
    if (await isThere) return untilSilence(code, questions - 1)
    throw error
  }
}

/** The file of the code could not be loaded: there is no network, or a new release has taken its place. */
export function isFailedModule(error: unknown): boolean {
  return /dynamically imported module|importing a module script failed|chunkloaderror|loading chunk|unable to preload css|javascript mime/i.test(
    messageOf(error),
  )
}
