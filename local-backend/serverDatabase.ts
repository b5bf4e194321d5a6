import { setTimeout as wait } from 'node:timers/promises'
import pg from 'pg'
import type { Database, Results, Transaction } from './database.ts'
import { describeError } from './gateway/errors.ts'

/** Longer than a phone waits for an answer. What the backend does by itself, and the schema, take the time that they need. */
const requestLimit = '15s'

/** As many requests are in work at once; the others wait here. */
const requestsAtOnce = 20

const { builtins } = pg.types
const datesOf = 1182 // date[]
const numbersOf = 1016 // bigint[]
const listOf = (text: string) => text.slice(1, -1).split(',').filter(Boolean)

/** Values come as from the embedded database: whole numbers as numbers, a day as its midnight in UTC. */
const parsers = new Map<number, (text: string) => unknown>([
  [builtins.INT8, Number],
  [builtins.DATE, (text) => new Date(text)],
  [datesOf, (text) => listOf(text).map((day) => new Date(day))],
  [numbersOf, (text) => listOf(text).map(Number)],
])
const types = {
  getTypeParser: (id: number, format?: 'text' | 'binary') => parsers.get(id) ?? pg.types.getTypeParser(id, format as 'text'),
} as pg.CustomTypesConfig

const isObject = (value: unknown) => typeof value === 'object' && value !== null && !(value instanceof Date)

/** A list of records is meant as JSON, any other as a list of the database. */
const sent = (value: unknown) => (Array.isArray(value) && value.some(isObject) ? JSON.stringify(value) : value)

function connectionOf(client: pg.Pool | pg.PoolClient): Transaction {
  return {
    async query<Row>(sql: string, params: unknown[] = []): Promise<Results<Row>> {
      const { rows, rowCount, command, fields } = await client.query(sql, params.map(sent))
      return { rows: rows as Row[], affectedRows: command === 'SELECT' ? 0 : (rowCount ?? 0), fields }
    },
    exec: (sql) => client.query(sql),
    async rollback() {
      await client.query('rollback')
    },
  }
}

async function transaction<T>(pool: pg.Pool, work: (tx: Transaction) => Promise<T>): Promise<T> {
  const client = await pool.connect()
  let failure: Error | undefined
  try {
    await client.query('begin')
    const result = await work(connectionOf(client))
    await client.query('commit')
    return result
  } catch (error) {
    // A connection that cannot even roll back is given up.
    await client.query('rollback').catch((lost) => {
      failure = lost
    })
    throw error
  } finally {
    client.release(failure)
  }
}

/** A password with one of the signs that part an address, so that another host or none is read from it. */
const isTorn = /^\w+:\/\/[^@]*[/?#][^@]*@|%(?![\da-f]{2})/i

/** What is said by nobody, or by a server that is just starting. */
const notYet = ['ECONNREFUSED', 'ECONNRESET', 'ETIMEDOUT', 'EHOSTUNREACH', 'ENETUNREACH', 'ENOTFOUND', 'EAI_AGAIN', 'ENOENT', '57P03']

/** A machine that starts again may have its database later than Volmira. */
export async function waitForAnswer({ owner }: Database): Promise<void> {
  for (let told = false; ; told = true) {
    try {
      await owner.query('select')
      return
    } catch (error) {
      if (!(error instanceof Error && 'code' in error && notYet.includes(`${error.code}`))) throw error
      if (!told) console.log(`Waiting for the database: ${describeError(error)}`)
      await wait(1000)
    }
  }
}

/** Opens a database of a PostgreSQL server by its address, `postgres://…`. */
export function openServerDatabase(address: string): Database {
  if (isTorn.test(address)) {
    throw new Error('DATABASE_URL cannot be read. In its password write % as %25, # as %23, / as %2F, ? as %3F and @ as %40.')
  }
  // To compile a query takes the server longer than any of ours runs.
  const session = '-c timezone=Asia/Tashkent -c search_path=public,app -c jit=off'
  const settings = { connectionString: address, types, keepAlive: true }
  const own = new pg.Pool({ ...settings, options: session, max: 4 })
  const requests = new pg.Pool({ ...settings, options: `${session} -c statement_timeout=${requestLimit}`, max: requestsAtOnce })
  // A connection that the server has ended is replaced by the next one. Who was working on it is told by his own statement.
  for (const pool of [own, requests]) pool.on('error', () => {}).on('connect', (client) => client.on('error', () => {}))

  /** Listens until it is ended, also when the server was away in between: then something may have been missed. */
  async function listen(channel: string, heard: () => void): Promise<() => Promise<void>> {
    let client: pg.Client | undefined
    let ended = false
    async function connect() {
      const next = new pg.Client(settings)
      next.on('notification', heard)
      next.on('error', () => {})
      await next.connect()
      await next.query(`listen ${channel}`)
      next.once('end', () => void reconnect())
      client = next
    }
    async function reconnect() {
      while (!ended) {
        await wait(1000)
        try {
          await connect()
          return heard()
        } catch (error) {
          console.error(`The database is away: ${describeError(error)}`)
        }
      }
    }
    await connect()
    return async () => {
      ended = true
      await client?.end()
    }
  }

  return {
    owner: { ...connectionOf(own), transaction: (work) => transaction(own, work), listen },
    as: (claims, work) =>
      transaction(requests, async (tx) => {
        await tx.query(`select set_config('role', $1, true), set_config('request.jwt.claims', $2, true)`, [
          claims.role,
          JSON.stringify(claims),
        ])
        return work(tx)
      }),
    async close() {
      await Promise.all([own.end(), requests.end()])
    },
  }
}
