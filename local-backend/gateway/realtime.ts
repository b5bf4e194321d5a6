import type { Server } from 'node:http'
import { setImmediate } from 'node:timers/promises'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Database } from '../database.ts'
import type { Accounts } from './accounts.ts'
import { type Change, type Row, rowsFor, tablesOf, takeChanges } from './changes.ts'
import { describeError } from './errors.ts'
import { readJson } from './json.ts'
import { type Caller, inSeconds } from './tokens.ts'
import { faultOf, type Wish, wants } from './wishes.ts'

/** Every change is held against every listener. A page has up to three on a channel, a phone some twenty channels, and a person some phones. */
const most = { listeners: 20, channels: 200 }

type Listener = Wish & { id: number }
type Channel = { socket: WebSocket; joinRef: string | null; topic: string; caller: Caller; listeners: Listener[] }
type Frame = [joinRef: string | null, ref: string | null, topic: string, event: string, payload: unknown]
type JoinPayload = { config?: { postgres_changes?: Wish[] }; access_token?: string }

/** Bytes that wait for a slow phone. Who reads nothing at all would fill the memory. */
const mostUnread = 4 * 1024 * 1024

function send(socket: WebSocket, frame: Frame) {
  if (socket.bufferedAmount > mostUnread) socket.terminate()
  else socket.send(JSON.stringify(frame))
}

function frameOf(text: string): Frame | undefined {
  try {
    const frame = readJson(text)
    if (Array.isArray(frame) && frame.length === 5) return frame as Frame
  } catch {
    // Not from the client library.
  }
}

/** Calls that come while the work is going on lead to one more run after it. */
function neverTwiceAtOnce(work: () => Promise<void>): () => Promise<void> {
  let calls = 0
  return async () => {
    calls += 1
    if (calls > 1) return
    while (calls > 0) {
      calls = 1
      await work()
      calls -= 1
    }
  }
}

/** Change feeds at `/realtime/v1`: channels of the client library on one socket. Returns the call that ends them. */
export async function startRealtime(server: Server, database: Database, accounts: Accounts): Promise<() => Promise<void>> {
  const tables = await tablesOf(database)
  const channels = new Set<Channel>()
  let lastId = 0
  let ended = false

  function leave(socket: WebSocket, topic?: string) {
    for (const channel of channels) {
      if (channel.socket === socket && (topic === undefined || channel.topic === topic)) channels.delete(channel)
    }
  }

  function checkRoom(caller: Caller) {
    const open = [...channels].filter((channel) => channel.caller.sub === caller.sub)
    if (open.length >= most.channels) throw new Error('Too many change feeds')
  }

  async function join(socket: WebSocket, joinRef: string | null, topic: string, payload: JoinPayload) {
    const caller = await accounts.identify(payload.access_token)
    const asked = payload.config?.postgres_changes ?? []
    if (asked.length > most.listeners) throw new Error('Too many change feeds')
    checkRoom(caller)
    const fault = asked.map((listener) => faultOf(listener, caller, tables)).find(Boolean)
    if (fault) throw new Error(fault)
    const listeners = asked.map((listener) => {
      lastId += 1 // from 1 on: the client drops the events of a listener with id 0
      return { ...listener, id: lastId }
    })
    leave(socket, topic)
    channels.add({ socket, joinRef, topic, caller, listeners })
    return { postgres_changes: listeners }
  }

  async function renew(socket: WebSocket, topic: string, token: string | undefined) {
    const caller = await accounts.identify(token)
    for (const channel of channels) {
      if (channel.socket !== socket || channel.topic !== topic) continue
      if (channel.caller.sub !== caller.sub) checkRoom(caller) // joined before he had signed in
      channel.caller = caller
    }
  }

  async function receive(socket: WebSocket, [joinRef, ref, topic, event, payload]: Frame) {
    const reply = (status: 'ok' | 'error', response: object) => send(socket, [joinRef, ref, topic, 'phx_reply', { status, response }])
    try {
      const fields = (payload ?? {}) as JoinPayload
      if (event === 'access_token') return await renew(socket, topic, fields.access_token)
      if (event === 'phx_join') {
        reply('ok', await join(socket, joinRef, topic, fields))
        const ready = { extension: 'postgres_changes', status: 'ok', message: 'Subscribed to PostgreSQL', channel: topic }
        return send(socket, [joinRef, null, topic, 'system', ready])
      }
      if (event === 'phx_leave') leave(socket, topic)
      reply('ok', {})
    } catch (error) {
      reply('error', { reason: error instanceof Error ? error.message : String(error) })
    }
  }

  /** A channel whose token has run out or whose session has ended is closed; the client joins again when it has a new one. */
  async function closeEnded() {
    const asked = [...channels].filter(({ caller }) => caller.session_id)
    const sessions = asked.map(({ caller }) => caller.session_id)
    const { rows } = await database.owner.query<{ id: string }>('select id from auth.sessions where id = any ($1)', [sessions])
    const open = new Set(rows.map(({ id }) => id))
    for (const channel of asked) {
      const { session_id = '', exp = 0 } = channel.caller
      if (open.has(session_id) && exp > inSeconds(0)) continue
      if (channels.delete(channel)) send(channel.socket, [channel.joinRef, null, channel.topic, 'phx_error', {}])
    }
  }

  function deliver(channel: Channel, change: Change, rows: Map<Change, Row>) {
    const hears = (listener: Listener, event: Change) => {
      const row = rows.get(event)
      return row !== undefined && wants(listener, event, row)
    }
    const { movedBy } = change
    const listeners = channel.listeners.filter((listener) => hears(listener, change) && !(movedBy && hears(listener, movedBy)))
    const ids = listeners.map((listener) => listener.id)
    if (ids.length === 0) return
    const { table, type, at, key } = change
    const told = { ...(type !== 'DELETE' && { record: rows.get(change) }), ...(type !== 'INSERT' && { old_record: key }) }
    const data = { schema: 'public', table, type, commit_timestamp: at, columns: [], ...told, errors: null }
    send(channel.socket, [null, null, channel.topic, 'postgres_changes', { ids, data }])
  }

  async function tell(caller: Caller, changes: Change[]) {
    const own = () => [...channels].filter((channel) => channel.caller.sub === caller.sub)
    const listeners = own().flatMap((channel) => channel.listeners)
    const wanted = changes.filter((change) => listeners.some((listener) => wants(listener, change, change.new ?? change.old ?? {})))
    if (wanted.length === 0) return
    const rows = await rowsFor(database, caller, wanted, tables)
    // Asked again: while the rows were read, a channel may have closed or changed hands.
    const members = own()
    for (const change of wanted) for (const channel of members) deliver(channel, change, rows)
  }

  const report = (error: unknown) => {
    if (!ended) console.error(`Change feed: ${describeError(error)}`)
  }

  async function tellAll() {
    await closeEnded()
    for (let changes = await takeChanges(database, tables); changes.length > 0; changes = await takeChanges(database, tables)) {
      await closeEnded()
      const callers = new Map([...channels].map(({ caller }) => [caller.sub, caller]))
      for (const caller of callers.values()) {
        await setImmediate() // the database answers within this process: without a pause no request would be heard
        await tell(caller, changes).catch(report)
      }
      await setImmediate()
    }
  }

  // Frames come one by one, with everybody else's requests in between.
  const sockets = new WebSocketServer({ server, path: '/realtime/v1/websocket', maxPayload: 64 * 1024, allowSynchronousEvents: false })
  sockets.on('error', () => {}) // the HTTP server reports its own errors
  sockets.on('connection', (socket) => {
    let last = Promise.resolve() // one frame after another: a channel may be left as soon as it is joined
    socket.on('message', async (data, binary) => {
      if (binary) return // broadcasts between clients, which nobody uses
      const frame = frameOf(data.toString())
      if (!frame) return
      socket.pause() // or what is sent faster than it is answered would fill the memory
      const answered = last.then(() => receive(socket, frame))
      last = answered
      await answered
      if (last === answered) socket.resume()
    })
    socket.on('close', () => void last.then(() => leave(socket)))
    socket.on('error', () => socket.terminate())
  })

  await database.owner.exec('truncate gateway.change_log')
  const unlisten = await database.owner.listen(
    'changes',
    neverTwiceAtOnce(() => tellAll().catch(report)),
  )
  return async () => {
    ended = true
    for (const socket of sockets.clients) socket.terminate()
    sockets.close()
    await unlisten()
  }
}
