import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { extname, join, relative, sep } from 'node:path'
import { Readable } from 'node:stream'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'

const types: Record<string, string> = {
  '.css': 'text/css',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
}

type Bytes = Uint8Array<ArrayBuffer>
const [brotli, zip] = [promisify(brotliCompress), promisify(gzip)]

/** From the best to the one that every browser takes. */
const compressors: Record<string, (content: Bytes) => Promise<Bytes>> = {
  // The next level takes three times as long, and the first caller waits for it.
  br: (content) => brotli(content, { params: { [constants.BROTLI_PARAM_QUALITY]: 10 } }),
  gzip: zip,
}

function* piecesOf(content: Bytes) {
  for (let start = 0; start < content.length; start += 65_536) yield content.subarray(start, start + 65_536)
}

/** Goes out as it is read: whoever asks for many files and reads none would fill the memory with copies. */
const send = (content: Bytes, headers: Record<string, string>) =>
  new Response(Readable.toWeb(Readable.from(piecesOf(content))) as ReadableStream, {
    headers: { ...headers, 'content-length': `${content.length}` },
  })

function openFile(path: string, address: string) {
  const content: Bytes = readFileSync(path)
  const type = types[extname(path)] ?? 'application/octet-stream'
  const mark = `W/"${createHash('sha256').update(content).digest('base64url')}"`
  // The build names what lies in assets/ by its content.
  const lifetime = address.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache'
  // No other page may lay the application under its own buttons.
  const frames = { 'content-security-policy': `frame-ancestors 'none'` }
  const headers = { 'content-type': type, 'cache-control': lifetime, etag: mark, vary: 'accept-encoding', ...frames }
  const isText = content.length > 1000 && /^text|json|svg/.test(type)
  const compressed = new Map<string, Promise<Bytes>>()

  return async (asked: Headers): Promise<Response> => {
    if (asked.get('if-none-match')?.includes(mark)) return new Response(null, { status: 304, headers })
    const accepted = asked.get('accept-encoding') ?? ''
    const found = Object.entries(compressors).find(([name]) => isText && accepted.includes(name))
    if (!found) return send(content, headers)
    const [encoding, compress] = found
    const body = compressed.get(encoding) ?? compress(content)
    compressed.set(encoding, body)
    return send(await body, { ...headers, 'content-encoding': encoding })
  }
}

/**
 * Serves a built application as it is now: a later build in the same folder takes away scripts that the pages of this one name. Its pages
 * have no files of their own: they all begin with index.html.
 */
export function siteHandler(folder: string) {
  const files = new Map<string, ReturnType<typeof openFile>>(
    readdirSync(folder, { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map((entry) => join(entry.parentPath, entry.name))
      .map((path) => [path, `/${relative(folder, path).split(sep).join('/')}`] as const)
      .map(([path, address]) => [address, openFile(path, address)]),
  )
  return async ({ url, headers }: Request): Promise<Response> => {
    const { pathname } = new URL(url)
    const file = files.get(extname(pathname) ? pathname : '/index.html')
    return file ? file(headers) : new Response('Not found', { status: 404 })
  }
}
