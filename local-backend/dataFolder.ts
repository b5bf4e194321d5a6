import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Database } from './database.ts'
import { openDatabase } from './embeddedDatabase.ts'
import { lockFolder } from './lock.ts'
import { openTemporaryServerData } from './serverData.ts'
import { type Content, createFrom, partsOf, sourcesHash } from './template.ts'

/** What a backend works with. */
export type Store = {
  database: Database
  /** Folder of the stored files. */
  files: string
  /** The files of other databases may lie there, too. */
  isShared?: boolean
  close(): Promise<void>
}

/** Fills the folder with a fresh database, unless it holds one that was made from the present schema and demo. */
async function fill(folder: string): Promise<void> {
  const { database, files } = partsOf(folder)
  const madeFrom = join(folder, 'made-from')
  const hash = sourcesHash('demo')
  if (existsSync(madeFrom) && readFileSync(madeFrom, 'utf8') === hash) return
  const reason = existsSync(madeFrom) ? 'Schema or demo have changed: the data begin anew. ' : ''
  console.log(`${reason}Playing three months of the demo pharmacy …`)
  for (const path of [madeFrom, database, files]) rmSync(path, { recursive: true, force: true })
  await createFrom('demo', folder)
  writeFileSync(madeFrom, hash)
}

async function open(folder: string, release: () => void): Promise<Store> {
  const { database: path, files } = partsOf(folder)
  const database = await openDatabase(path)
  const close = async () => {
    await database.close()
    release()
  }
  return { database, files, close }
}

/** The data of a backend that keeps them. They begin with the demo pharmacy, and again whenever schema or demo have changed. */
export async function openDataFolder(folder: string): Promise<Store> {
  mkdirSync(folder, { recursive: true })
  const release = lockFolder(folder)
  try {
    await fill(folder)
    return await open(folder, release)
  } catch (error) {
    release()
    throw error
  }
}

/** Forgets all data; the next start begins with the demo pharmacy. */
export async function emptyDataFolder(folder: string): Promise<void> {
  mkdirSync(folder, { recursive: true })
  lockFolder(folder)
  rmSync(folder, { recursive: true })
}

/** Data that are forgotten when they are closed: the schema without any pharmacy, or the demo. */
export async function openTemporaryData(content: Content): Promise<Store> {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-'))
  const server = process.env.TEST_DATABASE_URL
  if (server) return openTemporaryServerData(server, { files: partsOf(folder).files, withDemo: content === 'demo' })
  await createFrom(content, folder)
  return open(folder, () => rmSync(folder, { recursive: true, force: true }))
}
