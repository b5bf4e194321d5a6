import { isRead } from './isRead'
import { TimeoutError, withTimeout } from './requests'

/** A network on which nothing comes for so long is none. */
export const SILENCE_MS = 20_000
/** Procedures and server functions may work for longer before they answer. Whoever waits less gives his request a signal. */
export const WORK_LIMIT_MS = 60_000
/** An upload shows no progress, so it also gets the time that it takes at 40 kbit/s. */
const BYTES_PER_MS = 5

export const networkFailure = (what: string) => new TypeError(`network: ${what}`)

/**
 * The whole answer, however slowly it comes. When nothing comes any more the request is broken off, and not only left alone: a browser
 * opens six connections to a server, and while all of them wait nothing else gets through, also when the network is well again.
 */
export async function fetchInTime(address: string, init: RequestInit = {}): Promise<Response> {
  const request = new AbortController()
  init.signal?.addEventListener('abort', () => request.abort(init.signal?.reason))
  const isWork = /\/(rest|functions)\/v1\//.test(address) && !isRead(address, init.method)
  const size = init.body instanceof ArrayBuffer ? init.body.byteLength : 0 // only files are large
  const limit = (isWork ? WORK_LIMIT_MS : SILENCE_MS) + size / BYTES_PER_MS
  try {
    init.signal?.throwIfAborted()
    // A browser's cache holds back a read that equals one which still waits, and the page would miss what was sent meanwhile.
    const answer = await withTimeout(fetch(address, { ...init, signal: request.signal, cache: 'no-store' }), limit)
    // A copy is read, and the answer itself keeps all that comes.
    const reader = answer.clone().body?.getReader()
    while (reader) if ((await withTimeout(reader.read(), SILENCE_MS)).done) break
    return answer
  } catch (error) {
    request.abort()
    throw error instanceof TimeoutError ? networkFailure('no answer') : error
  }
}
