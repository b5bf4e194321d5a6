import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, utimesSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { playDemo } from './demo/play.ts'
import { todayInTashkent } from './demo/stage.ts'
import { openDatabase } from './embeddedDatabase.ts'
import { createAccounts } from './gateway/accounts.ts'
import { filesIn } from './gateway/files.ts'
import { createTokens } from './gateway/tokens.ts'
import { lockWhenFree } from './lock.ts'
import { createSchema, schemaFolder } from './schema.ts'

const demoFolder = fileURLToPath(new URL('./demo', import.meta.url))
const templates = fileURLToPath(new URL('../.data/prepared', import.meta.url))

/** What a fresh database holds: the bare schema, or the demo pharmacy in it. */
export type Content = 'schema' | 'demo'

/** Changes with every file that a fresh database is made from. */
export function sourcesHash(content: Content): string {
  const hash = createHash('sha256')
  for (const folder of content === 'demo' ? [schemaFolder, demoFolder] : [schemaFolder]) {
    const entries = readdirSync(folder, { recursive: true, withFileTypes: true }).filter(
      (entry) => entry.isFile() && !/(\.test|rights)\.ts$/.test(entry.name),
    )
    for (const file of entries.map((entry) => join(entry.parentPath, entry.name)).sort()) hash.update(readFileSync(file)).update('\0')
  }
  return hash.digest('hex').slice(0, 16)
}

/** Where a backend keeps everything below its folder. */
export const partsOf = (folder: string) => ({ database: join(folder, 'database'), files: join(folder, 'files') })

async function build(folder: string, content: Content): Promise<void> {
  if (content === 'demo') await createFrom('schema', folder)
  const parts = partsOf(folder)
  mkdirSync(parts.database, { recursive: true })
  const database = await openDatabase(parts.database)
  if (content === 'schema') await createSchema(database.owner)
  // The demo opens no sessions, so its accounts need no key that lasts.
  else await playDemo(database, createAccounts(database.owner, createTokens('')), filesIn(parts.files))
  await database.owner.exec('truncate gateway.change_log')
  await database.owner.exec('vacuum analyze')
  await database.close()
}

/** How many older templates of a kind stay, so that changing to another branch of the code and back does not cost a new one. */
const kept = 2

function removeOldest(home: string): void {
  const age = (name: string) => Date.now() - statSync(join(home, name)).mtimeMs
  const folders = readdirSync(home, { withFileTypes: true }).flatMap((entry) => (entry.isDirectory() ? entry.name : []))
  const byAge = folders.sort((a, b) => age(a) - age(b))
  for (const name of byAge.slice(kept)) rmSync(join(home, name), { recursive: true })
}

/** A folder to begin with, made by whoever needs it first. The demo ends yesterday, so its template serves one day. */
export async function templateOf(content: Content): Promise<string> {
  const home = join(templates, content)
  const day = content === 'demo' ? `-${todayInTashkent()}` : ''
  const folder = join(home, `${sourcesHash(content)}${day}`)
  mkdirSync(home, { recursive: true })
  if (!existsSync(folder)) {
    const unlock = await lockWhenFree(home)
    try {
      if (!existsSync(folder)) {
        const unfinished = join(home, 'unfinished')
        rmSync(unfinished, { recursive: true, force: true })
        removeOldest(home)
        await build(unfinished, content)
        renameSync(unfinished, folder)
      }
    } finally {
      unlock()
    }
  }
  utimesSync(folder, new Date(), new Date())
  return folder
}

/** Puts a fresh database and its files into a folder. */
export async function createFrom(content: Content, folder: string): Promise<void> {
  cpSync(await templateOf(content), folder, { recursive: true })
}
