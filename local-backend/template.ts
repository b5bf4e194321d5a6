import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createSchema, openDatabase, schemaFolder } from './database.ts'
import { playDemo } from './demo/play.ts'
import { todayInTashkent } from './demo/stage.ts'
import { createAccounts } from './gateway/accounts.ts'
import { createTokens } from './gateway/tokens.ts'
import { lockWhenFree } from './lock.ts'

const demoFolder = fileURLToPath(new URL('./demo', import.meta.url))
const templates = fileURLToPath(new URL('../.data/templates', import.meta.url))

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

async function build(folder: string, content: Content): Promise<void> {
  if (content === 'demo') await createFrom('schema', folder)
  const database = await openDatabase(folder)
  if (content === 'schema') await createSchema(database.owner)
  // The demo opens no sessions, so its accounts need no key that lasts.
  else await playDemo(database, createAccounts(database.owner, createTokens('')))
  await database.owner.exec('truncate gateway.change_log')
  await database.owner.exec('vacuum analyze')
  await database.close()
}

/** A prepared database, made by whoever needs it first. The demo ends yesterday, so its template serves one day. */
export async function templateOf(content: Content): Promise<string> {
  const home = join(templates, content)
  const day = content === 'demo' ? `-${todayInTashkent()}` : ''
  const folder = join(home, `${sourcesHash(content)}${day}`)
  if (existsSync(folder)) return folder
  mkdirSync(home, { recursive: true })
  const unlock = await lockWhenFree(home)
  try {
    if (existsSync(folder)) return folder
    for (const old of readdirSync(home, { withFileTypes: true })) if (old.isDirectory()) rmSync(join(home, old.name), { recursive: true })
    const unfinished = `${folder}-unfinished`
    await build(unfinished, content)
    renameSync(unfinished, folder)
    return folder
  } finally {
    unlock()
  }
}

/** Puts a fresh database into a folder that does not exist yet. */
export async function createFrom(content: Content, folder: string): Promise<void> {
  cpSync(await templateOf(content), folder, { recursive: true })
}
