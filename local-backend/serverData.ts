import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import type { Owner } from './database.ts'
import type { Store } from './dataFolder.ts'
import { playDemo } from './demo/play.ts'
import { createAccounts } from './gateway/accounts.ts'
import { filesIn } from './gateway/files.ts'
import { createTokens } from './gateway/tokens.ts'
import { processName } from './lock.ts'
import { updateSchema } from './schema.ts'
import { openServerDatabase, waitForAnswer } from './serverDatabase.ts'

type Options = {
  /** Folder of the stored files. */
  files: string
  /** Fills a database without any pharmacy with the demo. */
  withDemo?: boolean
}

/**
 * The data of a database on a server. An empty one gets the schema, one of an earlier version what has come since; what people have entered
 * is never begun anew.
 */
export async function openServerData(address: string, { files, withDemo = false }: Options): Promise<Store> {
  const database = openServerDatabase(address)
  const { owner } = database
  try {
    await waitForAnswer(database)
    mkdirSync(files, { recursive: true }) // first: a start that fails leaves the database as it is
    await updateSchema(owner)
    if (withDemo && (await owner.query('select from pharmacies limit 1')).rows.length === 0) {
      console.log('Playing three months of the demo pharmacy …')
      await playDemo(database, createAccounts(owner, createTokens('')), filesIn(files))
      await owner.exec('vacuum analyze')
    }
    return { database, files, isShared: true, close: database.close }
  } catch (error) {
    await database.close()
    throw error
  }
}

const testPrefix = 'volmira_test_'

/** Test workers are ended without a chance to tidy up: what a dead one has left goes now. */
async function dropLeftovers(owner: Owner): Promise<void> {
  const { rows } = await owner.query<{ name: string }>(
    `select datname as name from pg_database d
     where starts_with(datname, $1) and not exists (select from pg_stat_activity where datid = d.oid)`,
    [testPrefix],
  )
  for (const { name } of rows) {
    const isLeft = !processName(Number.parseInt(name.slice(testPrefix.length), 10))
    if (isLeft) await owner.exec(`drop database if exists ${name}`).catch(() => {}) // another worker was faster
  }
}

/** A database of its own on a test server, which plays the operators like the embedded one. It is gone when it is closed. */
export async function openTemporaryServerData(server: string, options: Options): Promise<Store> {
  const name = `${testPrefix}${process.pid}_${randomUUID().slice(0, 8)}`
  const main = openServerDatabase(server)
  await dropLeftovers(main.owner)
  await main.owner.exec(`create database ${name} template template0 encoding 'UTF8' locale 'C.UTF-8'`)
  await main.owner.exec(`alter database ${name} set app.plays_operators = 'on'`)
  const address = new URL(server)
  address.pathname = name
  const store = await openServerData(address.href, options)
  return {
    ...store,
    async close() {
      await store.close()
      await main.owner.exec(`drop database ${name} with (force)`)
      await main.close()
      rmSync(options.files, { recursive: true, force: true })
    },
  }
}
