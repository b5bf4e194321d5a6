import { readdirSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Claims, Database } from '../database.ts'
import type { Accounts } from './accounts.ts'
import { describeError } from './errors.ts'
import { readJson } from './json.ts'
import { Crowded } from './turns.ts'

type FunctionCall = {
  body: unknown
  /** A form brings a recording, which nobody here understands: it is not read. */
  isForm?: boolean
  claims: Claims
  headers: Headers
}
type FunctionAnswer = { status?: number; body: unknown }
export type Backend = { database: Database; accounts: Accounts }

/** One file of `functions/`, called by its name. What a signed-in caller may do there it checks itself. */
export type ServerFunction = (call: FunctionCall, backend: Backend) => Promise<FunctionAnswer>

const folder = fileURLToPath(new URL('../functions', import.meta.url))

/** Their callers have no session, or not yet. */
const openToAll = ['volmira-login', 'volmira-register', 'attendance-native-event']

/** Only a name from the folder itself is ever loaded; a dot would mean a test. */
const namesOf = () => readdirSync(folder).flatMap((file) => /^([^.]+)\.ts$/.exec(file)?.[1] ?? [])

async function load(name: string): Promise<ServerFunction> {
  return (await import(pathToFileURL(join(folder, `${name}.ts`)).href)).default
}

/** A server whose folder gets a newer version goes on with the functions of its own. Some take seconds to load, so nobody waits for them. */
export async function loadAll(): Promise<void> {
  for (const name of namesOf()) await load(name).catch(() => {}) // its first call tells why
}

async function contentOf(request: Request): Promise<Pick<FunctionCall, 'body' | 'isForm'>> {
  if (request.headers.get('content-type')?.startsWith('multipart/form-data')) return { body: null, isForm: true }
  const text = await request.text()
  return { body: text === '' ? null : readJson(text) }
}

/** Server functions at `/functions/v1`. */
export function functionsHandler(backend: Backend) {
  return async (request: Request, claims: Claims): Promise<Response> => {
    const name = new URL(request.url).pathname.replace('/functions/v1/', '')
    if (!namesOf().includes(name)) return Response.json({ error: `No such function: ${name}` }, { status: 404 })
    if (request.method !== 'POST') return Response.json({ error: 'Functions are called with POST' }, { status: 405 })
    if (!claims.sub && !openToAll.includes(name)) return Response.json({ error: 'Bu amal uchun ruxsat yo‘q' }, { status: 401 })

    let content: Awaited<ReturnType<typeof contentOf>>
    try {
      content = await contentOf(request)
    } catch {
      return Response.json({ error: 'The body is neither JSON nor a form' }, { status: 400 })
    }
    try {
      const run = await load(name)
      const { status = 200, body } = await run({ ...content, claims, headers: request.headers }, backend)
      return Response.json(body, { status })
    } catch (error) {
      if (error instanceof Crowded) return Response.json({ error: "Server band. Birozdan keyin qayta urinib ko'ring." }, { status: 429 })
      console.error(`Function ${name}: ${describeError(error)}`)
      return Response.json({ error: 'Serverda kutilmagan xatolik yuz berdi' }, { status: 500 })
    }
  }
}
