import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { lockFolder } from './lock.ts'
import { type Content, createFrom, sourcesHash } from './template.ts'

/** Where a backend keeps everything: `database`, `files` and the fingerprint of what the database was made from. */
export type DataFolder = { database: string; files: string; release(): void }

const partsOf = (folder: string) => ({
  database: join(folder, 'database'),
  files: join(folder, 'files'),
  madeFrom: join(folder, 'made-from'),
})

/** Fills the folder with a fresh database, unless it holds one that was made from the present schema and demo. */
async function fill(folder: string): Promise<void> {
  const { database, files, madeFrom } = partsOf(folder)
  const hash = sourcesHash('demo')
  if (existsSync(madeFrom) && readFileSync(madeFrom, 'utf8') === hash) return
  const reason = existsSync(madeFrom) ? 'Schema or demo have changed: the data begin anew. ' : ''
  console.log(`${reason}Playing three months of the demo pharmacy …`)
  for (const path of [madeFrom, database, files]) rmSync(path, { recursive: true, force: true })
  await createFrom('demo', database)
  writeFileSync(madeFrom, hash)
}

/** The folder of a backend that keeps its data. It begins with the demo pharmacy, and again whenever schema or demo have changed. */
export async function openDataFolder(folder: string): Promise<DataFolder> {
  mkdirSync(folder, { recursive: true })
  const release = lockFolder(folder)
  try {
    await fill(folder)
    return { ...partsOf(folder), release }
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

/** A folder for one run: the schema without any pharmacy, or the demo. */
export async function openTemporaryFolder(content: Content = 'schema'): Promise<DataFolder> {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-'))
  const parts = partsOf(folder)
  await createFrom(content, parts.database)
  return { ...parts, release: () => rmSync(folder, { recursive: true, force: true }) }
}
