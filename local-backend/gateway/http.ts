import type { IncomingMessage, ServerResponse } from 'node:http'
import { isIPv6 } from 'node:net'
import { pipeline } from 'node:stream'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { GatewayError } from './errors.ts'
import { refusal } from './tokens.ts'

const megabyte = 1024 * 1024

/** No page sends as much. */
const largest = 10

/** What strangers may send: nothing of theirs is large, and whoever has a token that ran out gets a new one. */
const strangersLimit = 100_000

/** A phone that has lost its network in the middle is cut off: colleagues' uploads wait for its place, and their phones for a minute. */
const longestSilence = 20_000

/** Whether it would fill the memory, if many like it were read at once. */
export const isLarge = ({ headers }: IncomingMessage): boolean =>
  headers['transfer-encoding'] !== undefined || Number(headers['content-length'] ?? 0) > strangersLimit

async function bodyOf(message: IncomingMessage, isKnown: boolean): Promise<Buffer<ArrayBuffer>> {
  const limit = isKnown ? largest * megabyte : strangersLimit
  const chunks: Buffer[] = []
  let size = 0
  message.setTimeout(longestSilence)
  // Reads to the end even when it is too much: a client that is cut off while sending never sees the answer.
  for await (const chunk of message) {
    size += chunk.length
    if (size <= limit) chunks.push(chunk)
  }
  message.setTimeout(0)
  if (size <= limit) return Buffer.concat(chunks)
  throw isKnown ? new GatewayError(413, 'too_large', `The request is larger than ${largest} MB`) : refusal('This needs a valid token')
}

/** Each call has one address: `/v1\call` or `/v1/%2e/call` would be read as `/v1/call`, and pass a proxy that closes that one. */
function isWellFormed(address = ''): boolean {
  try {
    const { pathname } = new URL(`http://localhost${address}`)
    return pathname === address.split('?')[0] && decodeURIComponent(pathname) !== ''
  } catch {
    return false
  }
}

/** The proxy adds its caller behind whatever that one has put there himself. Of IPv6 its first three groups: so large a network is one caller's. */
function addressOf({ headers, socket }: IncomingMessage): string {
  const added = String(headers['x-forwarded-for'] ?? '')
    .split(',')
    .at(-1)
    ?.trim()
  const address = (added || (socket.remoteAddress ?? '')).slice(0, 100).replace(/^::ffff:/, '') // stands before one of IPv4
  if (!isIPv6(address)) return address
  return address.replace('::', ':0:0:0:').split(':').slice(0, 3).join(':')
}

/** A request of the server as the web's own type. Its `x-forwarded-for` names the caller alone. */
export async function readRequest(message: IncomingMessage, isKnown: boolean): Promise<Request> {
  const headers = new Headers()
  for (const [name, value] of Object.entries(message.headers)) headers.set(name, String(value))
  headers.set('x-forwarded-for', addressOf(message))
  const body = await bodyOf(message, isKnown)
  if (!isWellFormed(message.url)) throw new GatewayError(400, 'bad_address', 'The address is malformed')
  const withBody = message.method !== 'GET' && message.method !== 'HEAD' && body.length > 0
  return new Request(`http://localhost${message.url}`, { method: message.method, headers, body: withBody ? body : null })
}

const mostUnread = 200 * megabyte
const unread = new Set<ServerResponse>()

/** Slow phones take their time. Whoever asks for much and reads nothing would fill the memory: then the oldest answers are given up. */
function end(reply: ServerResponse, content: Buffer): void {
  reply.end(content)
  unread.add(reply)
  reply.once('close', () => unread.delete(reply))
  let size = 0
  for (const { writableLength } of unread) size += writableLength
  for (const oldest of unread) {
    if (size <= mostUnread) return
    size -= oldest.writableLength
    oldest.destroy()
  }
}

const compress = promisify(gzip)
const isText = (type: string | null) => /^text|json|javascript|svg/.test(type ?? '')

/** A file, which tells its length, goes as it is read. Of all else, texts above 10 kB go compressed to whoever takes them so. */
export async function sendResponse(response: Response, { headers }: IncomingMessage, reply: ServerResponse): Promise<void> {
  reply.statusCode = response.status
  for (const [name, value] of response.headers) reply.setHeader(name, value)
  // Whoever hangs up closes the file.
  if (response.body && response.headers.has('content-length')) return void pipeline(response.body, reply, () => {})
  const content = Buffer.from(await response.arrayBuffer())
  const isLong = content.length > 10_000 && isText(response.headers.get('content-type')) && !response.headers.has('content-encoding')
  if (isLong) reply.setHeader('vary', 'accept-encoding')
  if (!isLong || !/\bgzip\b/.test(String(headers['accept-encoding']))) return end(reply, content)
  reply.setHeader('content-encoding', 'gzip')
  end(reply, await compress(content, { level: 4 }))
}
