import { TimeoutError, withTimeout } from '#/core/backend/requests'
import { deviceStore } from '#/core/deviceStore'
import { askUser, timeAsked } from '#/device/askUser'
import { isNativeShell } from '#/device/platform'
import { askForLocation, readLocationPermissions } from '../locationAccuracy'

/** Accurate enough to stop looking. */
export const GOOD_ACCURACY_M = 50
/** By satellites, and by Wi-Fi and mobile masts. */
export const MAX_ACCEPTED_ACCURACY_M = 100
export const MAX_NETWORK_ACCURACY_M = 100
export const DEFAULT_BUDGET_MS = 30_000
export const NETWORK_FALLBACK_AFTER_MS = 12_000
export const CACHED_FIX_MAX_AGE_MS = 120_000
const PAUSE_MS = 1200

export type PositionMode = 'gps' | 'network'

export type PositionFix = {
  latitude: number
  longitude: number
  /** In metres. */
  accuracy: number
  source: 'native' | 'web'
  mode: PositionMode
  /** The phone may have answered an older position. */
  cached: boolean
  timestamp: number
}

export type FixProgress = { accuracy: number | null; mode: PositionMode; elapsedMs: number; budgetMs: number; good: boolean }

export const acceptedAccuracyFor = ({ mode }: { mode: PositionMode }): number =>
  mode === 'network' ? MAX_NETWORK_ACCURACY_M : MAX_ACCEPTED_ACCURACY_M

export const isAcceptable = (fix: PositionFix): boolean => fix.accuracy <= acceptedAccuracyFor(fix)

/** Indoors the satellites may never come, so after a while every other try asks the network. */
export const nextMode = (elapsedMs: number, attempt: number): PositionMode =>
  elapsedMs >= NETWORK_FALLBACK_AFTER_MS && attempt % 2 === 0 ? 'network' : 'gps'

export const pickBest = (best: PositionFix | undefined, candidate: PositionFix): PositionFix =>
  best && best.accuracy <= candidate.accuracy ? best : candidate

/** For finding out why somebody cannot check in. */
export const isGpsDebugEnabled = (): boolean => deviceStore.get('gps_debug') === '1'

type Options = {
  budgetMs?: number
  onProgress?: (progress: FixProgress) => void
  /** The user waits for it: if location is switched off, he is asked to switch it on, also after he has once refused. */
  isTapped?: boolean
}

/** He has not switched location on when asked, and the shell would ask at every reading; or it hangs. The browser looks until his next tap. */
let isLeftOff = false
const SWITCHED_OFF = Object.assign(new Error('location is switched off'), { code: 2 })

/**
 * Where the phone is now. It looks for a good fix as long as the budget lasts, and then answers the best it has seen: whether that will
 * do is for the caller to say. Fails with the phone's error; its code 1 means that the user has refused.
 */
export async function getFreshPosition(options: Options | number = {}): Promise<PositionFix> {
  const { budgetMs = DEFAULT_BUDGET_MS, onProgress, isTapped } = typeof options === 'number' ? { budgetMs: options } : options
  if (isTapped) isLeftOff = false
  const passedMs = () => Date.now() - timeAsked()
  const start = passedMs()
  const elapsedMs = () => passedMs() - start
  let best: PositionFix | undefined
  let failure: unknown
  const report = (mode: PositionMode) =>
    onProgress?.({
      accuracy: best?.accuracy ?? null,
      mode,
      elapsedMs: elapsedMs(),
      budgetMs,
      good: best !== undefined && best.accuracy <= GOOD_ACCURACY_M,
    })

  report('gps')
  for (let attempt = 0; elapsedMs() < budgetMs; attempt++) {
    const mode = nextMode(elapsedMs(), attempt)
    try {
      const reading = readPosition(mode)
      // Who has a fix already does not wait for another beyond the budget.
      const fix = best ? await Promise.race([reading, wait(budgetMs - elapsedMs())]) : await reading
      if (fix) best = pickBest(best, fix)
    } catch (error) {
      failure = error
    }
    report(mode)
    if ((best && best.accuracy <= GOOD_ACCURACY_M) || isRefusal(failure) || failure === SWITCHED_OFF) break
    await wait(Math.min(PAUSE_MS, budgetMs - elapsedMs()))
  }

  for (const maxAge of [0, CACHED_FIX_MAX_AGE_MS]) {
    if (best) return best
    try {
      best = await readPosition('network', maxAge)
      report('network')
    } catch (error) {
      failure ??= error
    }
  }
  if (best) return best
  throw failure ?? new Error('GPS unavailable')
}

const wait = (ms: number) => new Promise<undefined>((resolve) => setTimeout(resolve, Math.max(0, ms)))
const isRefusal = (error: unknown) => (error as { code?: unknown } | undefined)?.code === 1

async function readPosition(mode: PositionMode, maximumAge = 0): Promise<PositionFix> {
  const options = { enableHighAccuracy: mode === 'gps', timeout: mode === 'gps' ? 15_000 : 10_000, maximumAge }
  const toFix = ({ coords, timestamp }: Pick<GeolocationPosition, 'timestamp'> & { coords: Coordinates }, source: 'native' | 'web') => ({
    latitude: coords.latitude,
    longitude: coords.longitude,
    accuracy: coords.accuracy,
    source,
    mode,
    cached: maximumAge > 0,
    timestamp: timestamp || Date.now(),
  })
  if (isNativeShell() && !isLeftOff) {
    try {
      return toFix(await readFromShell(options), 'native')
    } catch (error) {
      if (isRefusal(error)) throw error
      isLeftOff ||= error instanceof TimeoutError || (error as { code?: unknown }).code === 'OS-PLUG-GLOC-0009'
    }
  }
  // The browser would look for it in vain until its limit.
  if (isLeftOff && (await readLocationPermissions().catch(() => null))?.isSwitchedOff) throw SWITCHED_OFF
  return toFix(await readFromBrowser(options), 'web')
}

type Coordinates = Pick<GeolocationCoordinates, 'latitude' | 'longitude' | 'accuracy'>

async function readFromShell(options: Required<PositionOptions>) {
  const { Geolocation } = await import('@capacitor/geolocation')
  const permission = await readLocationPermissions().catch(() => null)
  if (permission && !isAllowed(permission)) {
    // Some phones do not know the permissions by their names.
    const answer = await askForLocation()
      .catch(() => Geolocation.requestPermissions())
      .catch(() => null)
    if (answer && !isAllowed(answer)) throw Object.assign(new Error('permission'), { code: 1 })
  }
  if (permission?.isSwitchedOff) return askUser('position', () => Geolocation.getCurrentPosition(options))
  // Its own limit does not hold on all phones.
  return withTimeout(Geolocation.getCurrentPosition(options), options.timeout + 1000, 'position')
}

const isAllowed = ({ location, coarseLocation }: { location?: string; coarseLocation?: string }) =>
  location === 'granted' || coarseLocation === 'granted'

function readFromBrowser(options: PositionOptions): Promise<GeolocationPosition> {
  return new Promise((resolve, reject) => {
    if (!navigator.geolocation) reject(new Error('geolocation unsupported'))
    else navigator.geolocation.getCurrentPosition(resolve, reject, options)
  })
}
