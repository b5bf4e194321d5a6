import type { IncomingMessage, ServerResponse } from 'node:http'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { GatewayError } from './errors.ts'

async function bodyOf(message: IncomingMessage, limit: number): Promise<Buffer<ArrayBuffer>> {
  const chunks: Buffer[] = []
  let size = 0
  // Reads to the end even when it is too much: a client that is cut off while sending never sees the answer.
  for await (const chunk of message) {
    size += chunk.length
    if (size <= limit) chunks.push(chunk)
  }
  if (size > limit) throw new GatewayError(413, 'too_large', `The request is larger than ${limit / 1024 / 1024} MB`)
  return Buffer.concat(chunks)
}

function isWellFormed(address = ''): boolean {
  try {
    return decodeURIComponent(new URL(`http://localhost${address}`).pathname) !== ''
  } catch {
    return false
  }
}

/** A request of the server as the web's own type. */
export async function readRequest(message: IncomingMessage, limit: number): Promise<Request> {
  const headers = new Headers()
  for (const [name, value] of Object.entries(message.headers)) headers.set(name, String(value))
  const body = await bodyOf(message, limit)
  if (!isWellFormed(message.url)) throw new GatewayError(400, 'bad_address', 'The address is malformed')
  const withBody = message.method !== 'GET' && message.method !== 'HEAD' && body.length > 0
  return new Request(`http://localhost${message.url}`, { method: message.method, headers, body: withBody ? body : null })
}

const compress = promisify(gzip)
const isText = (type: string | null) => /^text|json|javascript|svg/.test(type ?? '')

/** Texts above 10 kB go compressed to whoever takes them so, unless they are compressed already. */
export async function sendResponse(response: Response, { headers }: IncomingMessage, reply: ServerResponse): Promise<void> {
  const content = Buffer.from(await response.arrayBuffer())
  const isLong = content.length > 10_000 && isText(response.headers.get('content-type')) && !response.headers.has('content-encoding')
  reply.statusCode = response.status
  for (const [name, value] of response.headers) reply.setHeader(name, value)
  if (isLong) reply.setHeader('vary', 'accept-encoding')
  if (!isLong || !/\bgzip\b/.test(String(headers['accept-encoding']))) return void reply.end(content)
  reply.setHeader('content-encoding', 'gzip')
  reply.end(await compress(content, { level: 4 }))
}
