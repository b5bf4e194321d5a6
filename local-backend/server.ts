import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Database } from './database.ts'
import { openDataFolder, openTemporaryData, type Store } from './dataFolder.ts'
import { type Accounts, createAccounts } from './gateway/accounts.ts'
import { authHandler } from './gateway/auth.ts'
import { errorResponse, GatewayError } from './gateway/errors.ts'
import { filesIn } from './gateway/files.ts'
import { functionsHandler } from './gateway/functions.ts'
import { isLarge, readRequest, sendResponse } from './gateway/http.ts'
import { startJobs } from './gateway/jobs.ts'
import { startRealtime } from './gateway/realtime.ts'
import { restHandler } from './gateway/rest.ts'
import { prepareStorage, publishUpdates, removeLeftovers, storageHandler } from './gateway/storage.ts'
import { type Caller, callerOf, createTokens, refusal, signingKey } from './gateway/tokens.ts'
import { takeTurns } from './gateway/turns.ts'
import { publicKey } from './publicKey.ts'
import { siteHandler } from './site.ts'
import type { Content } from './template.ts'

export type BackendOptions = {
  /** Keeps the data here, beginning with the demo pharmacy. Without it the backend forgets everything at its end. */
  dataDir?: string
  /** What a backend that forgets begins with; the bare schema unless said. */
  content?: Content
  /** Data that somebody else has opened. */
  store?: Store
  port?: number
  host?: string
  /** Folder of a built application to serve at the same address. */
  site?: string
  /** Folder of what the phones get as updates. */
  updates?: string
  /** Life of an access token in seconds. */
  tokenSeconds?: number
}

export type RunningBackend = { url: string; anonKey: string; database: Database; accounts: Accounts; close(): Promise<void> }

/** Signs of an address with its headers: taking them apart holds everybody up. One that names a thousand records has 40,000. */
const long = 8000
const longest = 100_000

/** Requests of one account at work at a time: its slow ones must not keep everybody else waiting. */
const accountsRequests = 6
/** And of one pharmacy, whose people may be invented: half of what the database does at once. */
const pharmacysRequests = 10

function takeTurnsOfCallers() {
  const [inLineOfAccount, inLineOfPharmacy] = [takeTurns(accountsRequests), takeTurns(pharmacysRequests)]
  return <T>({ sub = '', pharmacy = sub }: Caller, work: () => Promise<T>) => inLineOfAccount(sub, () => inLineOfPharmacy(pharmacy, work))
}

const bearerIn = (authorization: string | null | undefined) => authorization?.replace(/^Bearer /i, '')

/** The phone's pages come from another origin, and an answer without these headers looks to them like no network. */
function allowEveryOrigin(request: IncomingMessage, reply: ServerResponse): void {
  reply.setHeader('access-control-allow-origin', '*')
  reply.setHeader('access-control-expose-headers', 'content-range')
  if (request.method !== 'OPTIONS') return
  reply.setHeader('access-control-allow-methods', 'GET, HEAD, POST, PUT, PATCH, DELETE')
  reply.setHeader('access-control-allow-headers', request.headers['access-control-request-headers'] ?? '*')
  reply.setHeader('access-control-max-age', '86400')
}

/** Calls that serve a phone whose access token has run out, or whose session was ended. */
const needsNoToken = (path: string) =>
  /^\/(auth\/v1\/(health|token)|storage\/v1\/object\/public\/|functions\/v1\/volmira-(login|register)$)/.test(path)

export async function startBackend(options: BackendOptions = {}): Promise<RunningBackend> {
  const { dataDir, port = 0, host = '127.0.0.1', site } = options
  const sitePage = site ? siteHandler(site) : undefined
  const store = options.store ?? (await (dataDir ? openDataFolder(dataDir) : openTemporaryData(options.content ?? 'schema')))
  const { database } = store
  const tokens = createTokens(await signingKey(database.owner))
  const accounts = createAccounts(database.owner, tokens, options.tokenSeconds)
  const files = filesIn(store.files)
  if (!store.isShared) await removeLeftovers(database, files)
  await prepareStorage(database, files)
  if (options.updates) await publishUpdates(database, files, options.updates)

  const services = new Map([
    ['auth', authHandler(accounts)],
    ['rest', restHandler(database)],
    ['storage', storageHandler(database, files, tokens)],
    ['functions', functionsHandler({ database, accounts })],
  ])

  const inLine = takeTurnsOfCallers()
  // A line of their own: uploads may stall with a phone's network, which must not keep its other requests waiting.
  const inLineOfUploads = takeTurnsOfCallers()
  const inLineOfLongAddresses = takeTurns(1)

  async function answer(request: Request): Promise<Response> {
    const { pathname } = new URL(request.url)
    const [, name = '', version] = pathname.split('/')
    const service = version === 'v1' ? services.get(name) : undefined
    if (service) {
      const bearer = needsNoToken(pathname) ? undefined : bearerIn(request.headers.get('authorization'))
      // Its own calls tell the client library of an ended session in other words.
      const caller = name === 'auth' ? callerOf(tokens, bearer) : await accounts.identify(bearer)
      return caller.sub ? inLine(caller, () => service(request, caller)) : service(request, caller)
    }
    if (sitePage) return sitePage(request)
    throw new GatewayError(404, 'not_found', `Nothing at ${pathname}`)
  }

  /** Nobody without a valid token. */
  function senderOf({ headers }: IncomingMessage): Caller {
    try {
      return callerOf(tokens, bearerIn(headers.authorization))
    } catch {
      return { role: 'anon' }
    }
  }

  async function serve(message: IncomingMessage): Promise<Response> {
    if (message.method === 'OPTIONS') return new Response(null, { status: 204 }) // asked without a token, also for a long address
    const sender = senderOf(message)
    const isLong = [message.url, ...message.rawHeaders].join('').length > long
    if (isLong && !sender.sub) throw refusal('This needs a valid token')
    const readAndAnswer = async () => answer(await readRequest(message, sender.sub !== undefined))
    if (!sender.sub) return readAndAnswer()
    if (isLong) return inLineOfLongAddresses(sender.sub, readAndAnswer)
    return isLarge(message) ? inLineOfUploads(sender, readAndAnswer) : readAndAnswer()
  }

  // A phone that lost its network says nothing, and its change feeds would stay open for hours.
  const server = createServer({ maxHeaderSize: longest, keepAlive: true, keepAliveInitialDelay: 60_000 }, async (message, reply) => {
    allowEveryOrigin(message, reply)
    try {
      // Whoever asks on before he has his answer is served after it: thousands at once would keep everybody waiting, and fill the memory.
      if (!reply.socket) await once(reply, 'socket')
      await sendResponse(await serve(message).catch(errorResponse), message, reply)
    } catch (error) {
      console.error(error)
      reply.destroy()
    }
  })
  // A long query holds up the whole process. With the short default, idle connections would be cut right after it, new requests and all.
  server.keepAliveTimeout = 120_000
  const stopFeeds = await startRealtime(server, database, accounts)
  const stopJobs = await startJobs(database)

  async function close() {
    stopJobs()
    server.close()
    server.closeAllConnections()
    await stopFeeds()
    await store.close()
  }

  try {
    await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, host, resolve))
  } catch (error) {
    await close()
    throw error
  }
  const address = server.address() as AddressInfo
  return { url: `http://${host}:${address.port}`, anonKey: publicKey, database, accounts, close }
}
