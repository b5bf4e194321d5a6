import type { Server } from 'node:http'
import { setImmediate } from 'node:timers/promises'
import { type WebSocket, WebSocketServer } from 'ws'
import type { Database } from '../database.ts'
import { type Change, type Row, rowsFor, type Tables, tablesOf, takeChanges } from './changes.ts'
import { type Caller, callerOf, inSeconds, type Tokens } from './tokens.ts'

type Listener = { id: number; event: string; schema: string; table?: string; filter?: string }
type Channel = { socket: WebSocket; joinRef: string | null; topic: string; caller: Caller; listeners: Listener[] }
type Frame = [joinRef: string | null, ref: string | null, topic: string, event: string, payload: unknown]
type JoinPayload = { config?: { postgres_changes?: Omit<Listener, 'id'>[] }; access_token?: string }

const send = (socket: WebSocket, frame: Frame) => socket.send(JSON.stringify(frame))

function frameOf(text: string): Frame | undefined {
  try {
    const frame: unknown = JSON.parse(text)
    if (Array.isArray(frame) && frame.length === 5) return frame as Frame
  } catch {
    // Not from the client library.
  }
}

/** `<column>=eq.<value>`, the only filter of the change feeds. */
const filterParts = (filter: string) => filter.match(/^(\w+)=eq\.(.*)$/s)?.slice(1) ?? []

function passes(filter: string | undefined, row: Row): boolean {
  if (!filter) return true
  const [column = '', value] = filterParts(filter)
  return row[column] !== null && String(row[column]) === value
}

const wants = (listener: Listener, change: Change, row: Row) =>
  [change.table, '*', undefined].includes(listener.table) && ['*', change.type].includes(listener.event) && passes(listener.filter, row)

/** Why a listener could never be served; nothing when it can. */
function faultOf({ schema, table, filter }: Omit<Listener, 'id'>, { role }: Caller, tables: Tables): string | undefined {
  if (schema !== 'public') return `No change feed for schema ${schema}`
  if (table === undefined || table === '*') return filter && 'A filter needs a table'
  const info = tables.get(table)
  if (!info) return `No change feed for table ${table}`
  // The client may join before it has read its session. Refused, it soon joins again, with its token.
  if (!info.readers.includes(role)) return `Table ${table} needs a session`
  if (!filter) return
  const [column] = filterParts(filter)
  if (!column) return `Filter not supported: ${filter}`
  if (!info.columns.includes(column)) return `Table ${table} has no column ${column}`
}

/** Change feeds at `/realtime/v1`: channels of the client library on one socket. Returns the call that ends them. */
export async function startRealtime(server: Server, database: Database, tokens: Tokens): Promise<() => void> {
  const tables = await tablesOf(database)
  const channels = new Set<Channel>()
  let lastId = 0

  function leave(socket: WebSocket, topic?: string) {
    for (const channel of channels) {
      if (channel.socket === socket && (topic === undefined || channel.topic === topic)) channels.delete(channel)
    }
  }

  function join(socket: WebSocket, joinRef: string | null, topic: string, payload: JoinPayload) {
    const caller = callerOf(tokens, payload.access_token)
    const asked = payload.config?.postgres_changes ?? []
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

  function renew(socket: WebSocket, topic: string, token: string | undefined) {
    const caller = callerOf(tokens, token)
    for (const channel of channels) if (channel.socket === socket && channel.topic === topic) channel.caller = caller
  }

  function receive(socket: WebSocket, [joinRef, ref, topic, event, payload]: Frame) {
    const reply = (status: 'ok' | 'error', response: object) => send(socket, [joinRef, ref, topic, 'phx_reply', { status, response }])
    try {
      const fields = (payload ?? {}) as JoinPayload
      if (event === 'access_token') return renew(socket, topic, fields.access_token)
      if (event === 'phx_join') return reply('ok', join(socket, joinRef, topic, fields))
      if (event === 'phx_leave') leave(socket, topic)
      reply('ok', {})
    } catch (error) {
      reply('error', { reason: error instanceof Error ? error.message : String(error) })
    }
  }

  /** A channel whose token has run out is closed; the client joins again with its new one. */
  function closeExpired() {
    for (const channel of channels) {
      if ((channel.caller.exp ?? Number.POSITIVE_INFINITY) > inSeconds(0)) continue
      channels.delete(channel)
      send(channel.socket, [channel.joinRef, null, channel.topic, 'phx_error', {}])
    }
  }

  function deliver(channel: Channel, change: Change, row: Row) {
    const ids = channel.listeners.filter((listener) => wants(listener, change, row)).map((listener) => listener.id)
    if (ids.length === 0) return
    const { table, type, at, key } = change
    const rows = { ...(type !== 'DELETE' && { record: row }), ...(type !== 'INSERT' && { old_record: key }) }
    const data = { schema: 'public', table, type, commit_timestamp: at, columns: [], ...rows, errors: null }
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
    for (const [change, row] of rows) for (const channel of members) deliver(channel, change, row)
  }

  async function tellNext(): Promise<boolean> {
    const changes = await takeChanges(database, tables)
    closeExpired()
    const callers = new Map([...channels].map(({ caller }) => [caller.sub, caller]))
    for (const caller of callers.values()) {
      await setImmediate() // the database answers within this process: without a pause no request would be heard
      await tell(caller, changes)
    }
    return changes.length > 0
  }

  let ended = false
  let waiting = false
  let busy = false
  async function tellAll() {
    waiting = true
    if (busy) return
    busy = true
    while (waiting && !ended) {
      waiting = false
      try {
        while (await tellNext()) await setImmediate()
      } catch (error) {
        if (!ended) console.error('Change feed:', error)
      }
    }
    busy = false
  }

  const sockets = new WebSocketServer({ server, path: '/realtime/v1/websocket', maxPayload: 1024 * 1024 })
  sockets.on('error', () => {}) // the HTTP server reports its own errors
  sockets.on('connection', (socket) => {
    socket.on('message', (data, binary) => {
      if (binary) return // broadcasts between clients, which nobody uses
      const frame = frameOf(data.toString())
      if (frame) receive(socket, frame)
    })
    socket.on('close', () => leave(socket))
    socket.on('error', () => socket.terminate())
  })

  await database.owner.exec('truncate gateway.change_log')
  await database.owner.listen('changes', () => void tellAll())
  return () => {
    ended = true
    for (const socket of sockets.clients) socket.terminate()
    sockets.close()
  }
}
