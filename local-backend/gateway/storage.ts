import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Claims, Database, Transaction } from '../database.ts'
import { describeError, GatewayError } from './errors.ts'
import { fieldsOf } from './fields.ts'
import type { Files } from './files.ts'
import { isFitToShow } from './pictures.ts'
import type { Tokens } from './tokens.ts'

type StoredObject = { content: string; content_type: string; cache_control: string }
type Upload = { content: Uint8Array<ArrayBuffer>; contentType: string; cacheControl: string }
type Place = { bucket: string; path: string }

const service: Claims = { role: 'service_role' }
const notFound = () => new GatewayError(404, 'not_found', 'Object not found')
const badRequest = (message: string) => new GatewayError(400, 'invalid_request', message)

/** Each path is looked up, while everybody waits. */
const mostPaths = 100

function listOf(paths: unknown[]): unknown[] {
  if (paths.length > mostPaths) throw badRequest(`At most ${mostPaths} paths at once`)
  return paths
}

function placeOf(text: string): Place {
  const [bucket = '', ...steps] = text.split('/')
  if (!bucket || steps.length === 0 || steps.some((step) => step === '' || step === '.' || step === '..')) {
    throw badRequest(`Invalid object path: ${text}`)
  }
  return { bucket, path: steps.join('/') }
}

/** What stands before the file of a form: a few short fields, and its own type. */
const longestHead = 10_000

/** The file of a form. `formData()` takes seconds for countless fields, and nobody else is served meanwhile. */
function fileIn(form: Buffer<ArrayBuffer>): Upload {
  const name = form.indexOf('; filename="')
  const start = form.indexOf('\r\n\r\n', name) + 4
  const head = form.toString('latin1', 0, Math.min(start, longestHead))
  const [mark = ''] = head.split('\r\n', 1)
  const end = form.indexOf(`\r\n${mark}`, start)
  if (name < 0 || start > longestHead || !mark.startsWith('--') || end < 0) throw badRequest('The form holds no file')
  const [, type = 'application/octet-stream'] = /\r\ncontent-type: *([ -~]+)\r\n\r\n$/i.exec(head) ?? []
  const [, seconds = 3600] = /name="cacheControl"\r\n\r\n(\d+)\r/.exec(head) ?? []
  return { content: form.subarray(start, end), contentType: type, cacheControl: `max-age=${seconds}` }
}

/** The client library sends a form with one file, or the bare content. */
async function uploadOf(request: Request): Promise<Upload> {
  const contentType = request.headers.get('content-type') ?? 'application/octet-stream'
  const content = Buffer.from(await request.arrayBuffer())
  if (contentType.startsWith('multipart/form-data')) return fileIn(content)
  return { content, contentType, cacheControl: request.headers.get('cache-control') ?? 'max-age=3600' }
}

/** Stores a row under the caller's rights. Returns the name of the content that it replaced, if any. */
export async function saveObject(tx: Transaction, { bucket, path }: Place, name: string, upload: Upload, overwrite: boolean) {
  const values = [bucket, path, name, upload.contentType, upload.cacheControl, upload.content.length]
  if (overwrite) {
    const { rows } = await tx.query<{ replaced: string }>(
      `with old as (select id, content from storage.objects where bucket = $1 and path = $2 for update)
       update storage.objects o set content = $3, content_type = $4, cache_control = $5, size = $6, updated_at = now()
       from old where o.id = old.id returning old.content as replaced`,
      values,
    )
    if (rows[0]) return rows[0].replaced
  }
  await tx.query(
    'insert into storage.objects (bucket, path, content, content_type, cache_control, size) values ($1, $2, $3, $4, $5, $6)',
    values,
  )
}

async function findObject(database: Database, claims: Claims, { bucket, path }: Place): Promise<StoredObject | undefined> {
  const { rows } = await database.as(claims, (tx) =>
    tx.query<StoredObject>('select content, content_type, cache_control from storage.objects where bucket = $1 and path = $2', [
      bucket,
      path,
    ]),
  )
  return rows[0]
}

// One level below the prefix: objects, and folders as entries without an id.
const listing = `
  with inside as (
    select *, substr(path, length($2) + 1) as rest from storage.objects where bucket = $1 and starts_with(path, $2)
  ), entries as (
    select rest as name, id, created_at, updated_at, json_build_object('size', size, 'mimetype', content_type) as metadata
    from inside where strpos(rest, '/') = 0
    union all
    select distinct on (1) split_part(rest, '/', 1), null::uuid, null::timestamptz, null::timestamptz, null::json
    from inside where strpos(rest, '/') > 0
  )
  select coalesce(json_agg(page order by name), '[]') as entries from (select * from entries order by name limit $3 offset $4) page`

/**
 * Pictures of dots, sounds and documents. All else is plain data to a browser: a drawing of shapes can keep each phone busy for ever that shows
 * it, and a page can lay the application under buttons of its own.
 */
const harmless = /^((image|audio|video)\/[\w.-]+|application\/(pdf|json|vnd\.[\w.-]+))(;|$)/i

/** Files at `/storage/v1`. The row rules of `storage.objects` decide who may do what. */
export function storageHandler(database: Database, files: Files, tokens: Tokens) {
  async function isPublic(bucket: string): Promise<boolean> {
    const { rows } = await database.as(service, (tx) => tx.query('select from storage.buckets where name = $1 and public', [bucket]))
    return rows.length > 0
  }

  /** Everybody may read a public bucket; in others the row rules decide. */
  const readerOf = async (place: Place, claims: Claims) => ((await isPublic(place.bucket)) ? service : claims)

  async function send(place: Place, reader: Claims, download: string | null): Promise<Response> {
    const found = await findObject(database, reader, place)
    if (!found) throw notFound()
    const { size, content } = await files.read(found.content)
    const headers = new Headers({
      'content-type': harmless.test(found.content_type) ? found.content_type : 'application/octet-stream',
      'content-length': `${size}`,
      'cache-control': found.cache_control,
      // An uploaded page must not run as a part of the application, nor ask for a password at its address.
      'content-security-policy': `script-src 'none'; form-action 'none'`,
      'x-content-type-options': 'nosniff',
    })
    if (download !== null) headers.set('content-disposition', `attachment; filename*=UTF-8''${encodeURIComponent(download)}`)
    return new Response(content, { headers })
  }

  async function upload(request: Request, place: Place, claims: Claims): Promise<Response> {
    const content = await uploadOf(request)
    if (!isFitToShow(content.content)) throw badRequest('The picture is too large, or of an unusual kind')
    const name = randomUUID()
    const overwrite = request.method === 'PUT' || request.headers.get('x-upsert') === 'true'
    await files.write(name, content.content)
    try {
      const replaced = await database.as(claims, (tx) => saveObject(tx, place, name, content, overwrite))
      if (replaced) await files.remove([replaced])
    } catch (error) {
      await files.remove([name])
      throw error
    }
    return Response.json({ Key: `${place.bucket}/${place.path}`, Id: name })
  }

  async function addressOf(place: Place, claims: Claims, seconds: number): Promise<string | undefined> {
    if (!(await findObject(database, await readerOf(place, claims), place))) return
    const object = `${place.bucket}/${place.path}`
    return `/object/sign/${object}?token=${tokens.sign({ object }, seconds)}` // the client encodes blanks and the like
  }

  async function sign(request: Request, target: string, claims: Claims): Promise<Response> {
    const { expiresIn, paths } = await fieldsOf(request)
    if (typeof expiresIn !== 'number' || !(expiresIn > 0)) throw badRequest('expiresIn must be a number of seconds')
    if (!Array.isArray(paths)) {
      const signedURL = await addressOf(placeOf(target), claims, expiresIn)
      if (!signedURL) throw notFound()
      return Response.json({ signedURL })
    }
    const answers = listOf(paths).map(async (path) => {
      const signedURL = await addressOf(placeOf(`${target}/${path}`), claims, expiresIn)
      return { path, signedURL: signedURL ?? null, error: signedURL ? null : 'Object not found' }
    })
    return Response.json(await Promise.all(answers))
  }

  function sendSigned(target: string, parameters: URLSearchParams): Promise<Response> {
    const { object } = tokens.read(parameters.get('token') ?? '')
    if (object !== target) throw notFound()
    return send(placeOf(target), service, parameters.get('download'))
  }

  async function list(request: Request, bucket: string, claims: Claims): Promise<Response> {
    const { prefix = '', limit = 100, offset = 0 } = await fieldsOf(request)
    const folder = `${prefix}`.replace(/([^/])$/, '$1/')
    const { rows } = await database.as(claims, (tx) => tx.query<{ entries: unknown[] }>(listing, [bucket, folder, limit, offset]))
    return Response.json(rows[0]?.entries)
  }

  async function remove(request: Request, bucket: string, claims: Claims): Promise<Response> {
    const { prefixes } = await fieldsOf(request)
    if (!Array.isArray(prefixes)) throw badRequest('prefixes must be a list of paths')
    const { rows } = await database.as(claims, (tx) =>
      tx.query<{ name: string; content: string }>(
        'delete from storage.objects where bucket = $1 and path = any ($2) returning path as name, content',
        [bucket, listOf(prefixes)],
      ),
    )
    await files.remove(rows.map((row) => row.content))
    return Response.json(rows.map(({ name }) => ({ name, bucket_id: bucket })))
  }

  return async (request: Request, claims: Claims): Promise<Response> => {
    const { pathname, searchParams } = new URL(request.url)
    const [, kind = '', target = ''] =
      decodeURIComponent(pathname).match(/^\/storage\/v1\/object\/(?:(public|authenticated|sign|list)\/)?(.+)$/) ?? []
    const reading = request.method === 'GET' || request.method === 'HEAD'
    const download = searchParams.get('download')

    if (reading && kind === 'public') {
      const place = placeOf(target)
      if (!(await isPublic(place.bucket))) throw notFound()
      return send(place, service, download)
    }
    if (reading && kind === 'sign') return sendSigned(target, searchParams)
    if (reading && target) {
      const place = placeOf(target)
      return send(place, await readerOf(place, claims), download)
    }
    if (request.method === 'POST' && kind === 'sign') return sign(request, target, claims)
    if (request.method === 'POST' && kind === 'list') return list(request, target, claims)
    if (request.method === 'DELETE' && target && !kind) return remove(request, target, claims)
    if ((request.method === 'POST' || request.method === 'PUT') && target && !kind) return upload(request, placeOf(target), claims)
    throw new GatewayError(404, 'not_found', `No such call: ${request.method} ${pathname}`)
  }
}

/** The start configuration that the phones ask for. Empty fields leave them with the address and key of their own build. */
const emptyConfiguration = {
  backend_url: '',
  anon_key: '',
  min_version_code: 0,
  maintenance: { enabled: false, message: '', until: null },
  updated_at: null,
  test_anon_key: '',
}

/** Removes contents that no row names: they are left over from a crash or a deleted record. */
export async function removeLeftovers({ owner }: Database, files: Files): Promise<void> {
  const { rows } = await owner.query<{ content: string }>('select content from storage.objects')
  const named = new Set(rows.map((row) => row.content))
  await files.remove((await files.names()).filter((name) => !named.has(name)))
}

/**
 * Gives the phones what lies in this folder: a new version and its description, or another start configuration. Only this reaches their
 * bucket. A file that cannot be read must not keep the pharmacies from working.
 */
export async function publishUpdates({ owner }: Database, files: Files, folder: string): Promise<void> {
  for (const path of existsSync(folder) ? readdirSync(folder) : []) {
    try {
      const content = new Uint8Array(readFileSync(join(folder, path)))
      const contentType = path.endsWith('.json') ? 'application/json' : 'application/vnd.android.package-archive'
      const name = randomUUID()
      await files.write(name, content)
      const upload = { content, contentType, cacheControl: 'no-cache' }
      const replaced = await owner.transaction((tx) => saveObject(tx, { bucket: 'app-updates', path }, name, upload, true))
      if (replaced) await files.remove([replaced])
    } catch (error) {
      console.error(`updates/${path} was not published: ${describeError(error)}`)
    }
  }
}

/** Puts the start configuration into a fresh database. */
export async function prepareStorage({ owner }: Database, files: Files): Promise<void> {
  const config = { bucket: 'app-updates', path: 'config.json' }
  const { rows } = await owner.query('select from storage.objects where bucket = $1 and path = $2', [config.bucket, config.path])
  if (rows.length > 0) return

  const content = new TextEncoder().encode(JSON.stringify(emptyConfiguration))
  const name = randomUUID()
  await files.write(name, content)
  await owner.transaction((tx) =>
    saveObject(tx, config, name, { content, contentType: 'application/json', cacheControl: 'no-cache' }, false),
  )
}
