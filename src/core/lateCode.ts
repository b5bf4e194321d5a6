import { messageOf, withTimeout } from './backend/requests'
import { onLifecycle } from './lifecycle/lifecycle'
import { queryClient } from './query/queryClient'

type Loader = () => Promise<unknown>

const priorityLoaders: Loader[] = []
const normalLoaders: Loader[] = []
const failedLoaders: Loader[] = []
let isWarmingUp = false
let isWalking = false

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
    if (event !== 'online') return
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

/** Runs the work in an idle moment, once the page has what it reads: on a slow phone they would share the network. After some seconds anyway. */
export function afterFigures(work: () => void, patienceMs = 4000): void {
  const isWaiting = !isWarmingUp || queryClient.isFetching() > 0
  if (isWaiting && patienceMs > 0) setTimeout(() => afterFigures(work, patienceMs - LOOK_EVERY_MS), LOOK_EVERY_MS)
  else whenIdle(work)
}

function whenIdle(work: () => void): void {
  if ('requestIdleCallback' in globalThis) requestIdleCallback(work, { timeout: 1200 })
  else setTimeout(work, 40)
}

/** A network that neither brings nor refuses the code is none. With a shorter limit a slow one would bring no page at all. */
export const loadInTime = <Code>(load: () => Promise<Code>, limitMs = 60_000): Promise<Code> => withTimeout(load(), limitMs, 'code')

/** The file of the code could not be loaded: there is no network, or a new release has taken its place. */
export function isFailedModule(error: unknown): boolean {
  return /dynamically imported module|importing a module script failed|chunkloaderror|loading chunk|unable to preload css/i.test(
    messageOf(error),
  )
}
