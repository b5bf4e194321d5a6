import { AuthRetryableFetchError, createClient } from '@supabase/supabase-js'
import type { Database } from './database'
import { getAnonKey, getBackendUrl } from './remoteConfig'
import { withTimeout } from './requests'
import { readStoredSessionUser } from './storedSession'

/**
 * When a session cannot be renewed for the moment, the client falls back to the public key. The backend then answers a
 * signed-in user's reads with empty lists, which would pass for the truth. Such a request fails as one without a network.
 */
function fetchAsSignedIn(input: RequestInfo | URL, init?: RequestInit): Promise<Response> {
  const address = input instanceof Request ? input.url : String(input)
  const isAnonymous = new Headers(init?.headers).get('authorization') === `Bearer ${getAnonKey()}`
  if (isAnonymous && address.startsWith(`${getBackendUrl()}/rest/v1/`) && readStoredSessionUser()) {
    return Promise.reject(new TypeError('network: the session could not be renewed'))
  }
  return fetch(input, init)
}

/** The one client of the application: tables, procedures, functions, files, sign-in and change feeds. */
export const backendClient = createClient<Database>(getBackendUrl(), getAnonKey(), {
  auth: { detectSessionInUrl: false },
  global: { fetch: fetchAsSignedIn },
})

// The client repeats failed reads for seven seconds by itself; the query cache does that better, and says so on screen.
;(backendClient as unknown as { rest: { retry: boolean } }).rest.retry = false

// Without a network the client tries for 25 seconds to renew an expired session, and every request waits for it. The limit is
// shorter than that of a request, so that a write learns that it was never sent and can be kept on the device.
const RENEWAL_LIMIT_MS = 6000
/** For those who come after a failure: the renewal goes on by itself, and the phone often takes a dead network for a live one. */
const STUCK_RENEWAL_LIMIT_MS = 1000
let isRenewalStuck = false

const getSession = backendClient.auth.getSession.bind(backendClient.auth)
backendClient.auth.getSession = async () => {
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
