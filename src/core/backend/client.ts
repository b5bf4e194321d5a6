import { AuthRetryableFetchError, createClient, isAuthRetryableFetchError } from '@supabase/supabase-js'
import { recalled } from '#/core/deviceStore'
import type { Database } from './database'
import { FeedSocket } from './feedSocket'
import { fetchInTime, networkFailure } from './fetchInTime'
import { isRead } from './isRead'
import { getAnonKey, getBackendUrl } from './remoteConfig'
import { withTimeout } from './requests'
import { completeSignOut, deleteStoredSession, readStoredSession, readStoredSessionUser, sessionStore } from './storedSession'

// Without a network the client tries for 25 seconds to renew an expired session, and every request waits for it. The limit is
// shorter than that of a request, so that a write learns that it was never sent and can be kept on the device.
const RENEWAL_LIMIT_MS = 6000
/** For those who come after a failure: the renewal goes on by itself, and the phone often takes a dead network for a live one. */
const STUCK_RENEWAL_LIMIT_MS = 1000
let isRenewalStuck = false

const isJson = (answer: Response) => /json/i.test(answer.headers.get('content-type') ?? '')

/**
 * What has not left the phone by then must not arrive after its author has corrected it or given it up. Who waits longer for a write gives
 * it a signal of its own.
 */
const WRITE_LIMIT_MS = 10_000

/** Two writes were in each other's way, and the backend has taken this one back as a whole. */
async function hasClashed(answer: Response): Promise<boolean> {
  if (answer.status !== 500 || !isJson(answer)) return false
  const refusal = await answer.clone().json()
  return ['40P01', '40001'].includes(refusal?.code)
}

/** A proxy whose backend is down or overloaded answers in its own words. They say nothing about the request, nor to the user. */
async function send(address: string, init?: RequestInit): Promise<Response> {
  const first = await fetchInTime(address, init)
  const answer = (await hasClashed(first)) ? await fetchInTime(address, init) : first
  const isOutOfReach = answer.status >= 500 || answer.status === 429
  if (isOutOfReach && !isJson(answer)) throw networkFailure(`the answer was ${answer.status}`)
  // The client would take an empty answer for an empty table.
  const asksForRows = address.includes('/rest/v1/') && init?.method !== 'HEAD' && isRead(address, init?.method)
  if (asksForRows && answer.status === 200 && !isJson(answer)) throw networkFailure('the answer held no data')
  return answer
}

/** The answer to a renewal of the session, in a form that lets the client neither end it without need nor trust a foreign clock. */
async function readRenewal(answer: Response, asked?: RequestInit): Promise<Response> {
  // A page that has slept may ask with a token in whose place another page has stored a new one.
  const isOutdated = !String(asked?.body).includes(readStoredSession()?.refresh_token ?? '')
  // Too many requests, a changed public key, the sign-in page of a wireless network: the session may be as good as before.
  const saysNothing = answer.status === 429 || answer.status === 401 || !isJson(answer)
  if (saysNothing || (!answer.ok && isOutdated)) return new Response(null, { status: 503 })
  if (!answer.ok) return answer
  // The client then reckons the end of the token from `expires_in`, by the clock that it compares with.
  const { expires_at: _, ...session } = await answer.json()
  return new Response(JSON.stringify(session), answer) // iOS 16 has no `Response.json`
}

async function fetchAsSignedIn(input: RequestInfo | URL, given?: RequestInit): Promise<Response> {
  const address = String(input)
  const isFor = (service: string) => address.startsWith(`${getBackendUrl()}${service}`)
  const isWrite = isFor('/rest/v1/') && !isRead(address, given?.method)
  const init = isWrite ? { ...given, signal: given?.signal ?? AbortSignal.timeout(WRITE_LIMIT_MS) } : given
  if (isFor('/auth/v1/token')) return readRenewal(await send(address, init), init)
  if (isFor('/auth/v1/')) return send(address, init)

  const headers = new Headers(init?.headers)
  const token = headers.get('authorization')?.replace('Bearer ', '')
  const isAnonymous = !token || token === getAnonKey()
  // When a session cannot be renewed for the moment, the client falls back to the public key. The backend then answers a
  // signed-in user's reads with empty lists, which would pass for the truth.
  if (isAnonymous && isFor('/rest/v1/') && readStoredSessionUser()) throw networkFailure('the session could not be renewed')

  const answer = await send(address, init)
  if (answer.status !== 401 || isAnonymous) return answer
  // On a phone whose clock is late the client takes an expired token for a good one.
  const renewed = await renewToken(token)
  if (!renewed) return answer
  headers.set('authorization', `Bearer ${renewed}`)
  return send(address, { ...init, headers })
}

const isReady = recalled.then(completeSignOut) // or the client would take up the session
const storage = { ...sessionStore, getItem: (key: string) => isReady.then(() => sessionStore.getItem(key)) }

/** The one client of the application: tables, procedures, functions, files, sign-in and change feeds. */
export const backendClient = createClient<Database>(getBackendUrl(), getAnonKey(), {
  auth: { detectSessionInUrl: false, storage },
  global: { fetch: fetchAsSignedIn },
  realtime: { transport: FeedSocket },
})

// The client repeats failed reads for seven seconds by itself; the query cache does that better, and says so on screen.
;(backendClient as unknown as { rest: { retry: boolean } }).rest.retry = false

const getSession = backendClient.auth.getSession.bind(backendClient.auth)
backendClient.auth.getSession = async () => {
  // After a failed renewal the client would ask nobody for a minute, and longer when the clock is set back. The network may be there again.
  Object.assign(backendClient.auth, { lastRefreshFailure: null })
  const isHopeless = isRenewalStuck || globalThis.navigator?.onLine === false
  try {
    const answer = await withTimeout(getSession(), isHopeless ? STUCK_RENEWAL_LIMIT_MS : RENEWAL_LIMIT_MS, 'session')
    isRenewalStuck = answer.error !== null
    return answer
  } catch (error) {
    isRenewalStuck = true
    return { data: { session: null }, error: new AuthRetryableFetchError(String(error), 0) }
  }
}

/** The account that a token speaks for. */
function accountOf(token: string): unknown {
  try {
    const [, payload = ''] = token.split('.')
    return JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/'))).sub
  } catch {
    return undefined
  }
}

let renewal: Promise<void> | undefined

/** Another token of the same account in place of one that the backend refused. Nothing when the account is signed in no longer. */
async function renewToken(refused: string): Promise<string | undefined> {
  const account = accountOf(refused)
  const currentToken = () => {
    const session = readStoredSession()
    return session?.user.id === account ? session?.access_token : undefined
  }
  if (currentToken() === refused) {
    renewal ??= renewSession(refused).finally(() => {
      renewal = undefined
    })
    await withTimeout(renewal, RENEWAL_LIMIT_MS, 'renewal').catch(() => {})
  }
  const token = currentToken()
  if (token === refused) throw networkFailure('the session could not be renewed')
  return token
}

async function renewSession(refused: string): Promise<void> {
  const { error } = await backendClient.auth.refreshSession()
  // By its late clock the client would keep the dead session, and nothing would work.
  if (error && !isAuthRetryableFetchError(error)) await endSession(refused)
}

/** Ends the session of this token on this device, unless another one has taken its place. */
export async function endSession(token: string): Promise<void> {
  if (readStoredSession()?.access_token !== token) return
  deleteStoredSession()
  // Without a stored session the client asks nobody: it only tells the pages.
  await backendClient.auth.signOut({ scope: 'local' })
}
