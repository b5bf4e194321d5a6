import { backendClient } from '#/core/backend/client'
import { withTimeout } from '#/core/backend/requests'
import { deviceStore, readDeviceJson } from '#/core/deviceStore'

/** By how many milliseconds the phone's clock was before the backend's when they were last compared. */
const CLOCK_AHEAD_KEY = 'clock_ahead_ms'
/** The same for the last arrivals that were sent with this phone's time. */
const ARRIVAL_CLOCKS_KEY = 'arrival_clocks'
const MOST_ARRIVALS = 10

/** What the phone's clock showed at that comparison. */
const COMPARED_AT_KEY = 'clock_compared_at'

const ANSWER_LIMIT_MS = 4000
/** So much comes from the way to the backend. */
const NOISE_MS = 2000
/** No request waits so long for its answer. The phone has slept meanwhile, or its clock was set, and nobody knows when the backend answered. */
const LONGEST_WAY_MS = 10_000
/** By which clocks differ without anybody's doing. */
const USUAL_ERROR_MS = 5 * 60_000

/** Undefined until they have been compared. */
function knownClockAhead(): number | undefined {
  const stored = deviceStore.get(CLOCK_AHEAD_KEY)
  return stored === null ? undefined : Number(stored)
}
export const clockAheadMs = (): number => knownClockAhead() ?? 0
export const backendNow = (): number => Date.now() - clockAheadMs()

let lastAnswer: { time: number; at: number } | undefined

/**
 * The backend's time by a clock that nobody can set, as long as the page is open. It may stand still while the phone sleeps, so it is only
 * sure to be no later than the true time.
 */
export const steadyBackendNow = (): number | undefined => lastAnswer && lastAnswer.time + performance.now() - lastAnswer.at

/** The backend has answered with its time to what it was asked at `asked`. */
export function noteBackendTime(time: string, asked: number): void {
  if (Math.abs(Date.now() - asked) > LONGEST_WAY_MS) return
  const measured = Math.round((asked + Date.now()) / 2 - Date.parse(time))
  const ahead = Math.abs(measured) < NOISE_MS ? 0 : measured
  const known = knownClockAhead()
  if (known === undefined || Math.abs(ahead - known) > NOISE_MS) deviceStore.set(CLOCK_AHEAD_KEY, String(ahead))
  deviceStore.set(COMPARED_AT_KEY, String(Date.now()))
  lastAnswer = { time: Date.now() - ahead, at: performance.now() }
}

/** What is known of the clock at the moment of a tap. */
export const noteClock = () => ({
  clock_ahead: knownClockAhead(),
  is_clock_back: Date.now() < Number(deviceStore.get(COMPARED_AT_KEY) ?? 0) - USUAL_ERROR_MS,
})

/** Somebody may have set the clock since. Without an answer the last comparison holds. */
export async function compareClocks(): Promise<void> {
  if (!navigator.onLine) return
  const asked = Date.now()
  const answer = await withTimeout(backendClient.rpc('server_time'), ANSWER_LIMIT_MS).catch(() => null)
  if (answer?.data) noteBackendTime(answer.data, asked)
}

/** Whether the clock was set shortly before a tap or since, so that nobody knows when that was. */
export const isTapDoubtful = ({ clock_ahead, is_clock_back }: Partial<ReturnType<typeof noteClock>>): boolean =>
  is_clock_back === true || (clock_ahead !== undefined && Math.abs(clock_ahead - clockAheadMs()) > USUAL_ERROR_MS)

type Tap = { created_at: string } & Partial<ReturnType<typeof noteClock>>

/**
 * When a session began: by the backend's clock if the error of the phone's is known, and was no other at the tap. Undefined for a tap of just
 * now when nobody knows that error: then the backend's own time is better.
 */
export function arrivalTime(tap: Tap, isLate: boolean): string | undefined {
  const isDoubtful = isTapDoubtful(isLate ? tap : noteClock())
  if (knownClockAhead() !== undefined && !isDoubtful) return new Date(Date.parse(tap.created_at) - clockAheadMs()).toISOString()
  if (!isLate) return undefined
  noteArrivalClock(tap.created_at)
  return tap.created_at
}

/** Remembers by which clock a session goes, should it begin at this time: an earlier attempt, whose answer got lost, may have sent another. */
function noteArrivalClock(arrival: string): void {
  const others = readArrivalClocks().filter((clock) => clock.arrival !== arrival)
  deviceStore.set(ARRIVAL_CLOCKS_KEY, JSON.stringify([...others, { arrival, ahead: knownClockAhead() }].slice(-MOST_ARRIVALS)))
}

const readArrivalClocks = () => readDeviceJson<{ arrival: string; ahead?: number }[]>(ARRIVAL_CLOCKS_KEY) ?? []

type Arrival = { keldim_vaqt: string; created_at?: string; client_event_id?: string | null }

/**
 * Both ends of a session go by one clock, or hours are won and lost: the backend's when it gave the arrival its time, else the phone's as
 * it was then. Answers by how much the phone's clock is before that one now. Of another phone's clock nobody knows an error.
 */
function aheadOf({ keldim_vaqt, created_at, client_event_id }: Arrival): number {
  if (created_at === keldim_vaqt) return clockAheadMs()
  if (created_at === undefined) return 0 // it still waits on this phone
  // The version before has noted arrivals by their id.
  const clock = readArrivalClocks().find(({ arrival }) => arrival === client_event_id || Date.parse(arrival) === Date.parse(keldim_vaqt))
  if (!clock) return clockAheadMs()
  return clock.ahead === undefined ? 0 : clockAheadMs() - clock.ahead // what nobody knew then is taken for the error of today
}

/** When a session began, by the phone's clock of today. */
export const arrivalByPhone = (session: Arrival): number => Date.parse(session.keldim_vaqt) + aheadOf(session)

/** A tap of this phone, by the clock of the session that it ends. */
export const bySessionClock = (tap: string, session: Arrival): string => new Date(Date.parse(tap) - aheadOf(session)).toISOString()
