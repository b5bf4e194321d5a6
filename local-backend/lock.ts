import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/** Number and, where the system tells it, start time of a running process: numbers are used again, above all in containers. */
function processName(id: number): string | undefined {
  try {
    process.kill(id, 0)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EPERM') return
  }
  try {
    const fields = readFileSync(`/proc/${id}/stat`, 'utf8').split(') ')[1]?.split(' ')
    return `${id} ${fields?.[19]}`
  } catch {
    return `${id}`
  }
}

function take(file: string): boolean {
  try {
    writeFileSync(file, `${processName(process.pid)}`, { flag: 'wx' })
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    return false
  }
}

const ownerOf = (file: string) => {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}

export class FolderInUse extends Error {}

/**
 * Takes a folder for this process, or throws when another one works in it: a database that two processes write loses rows
 * without a word. A lock left behind by a dead process is taken over. Returns the call that gives the folder free.
 */
export async function lockFolder(folder: string): Promise<() => void> {
  const file = join(folder, 'lock')
  if (!take(file)) {
    await wait(50) // a lock that was just made has no content yet
    const owner = ownerOf(file)
    const id = Number.parseInt(owner, 10)
    if (id && processName(id) === owner) throw new FolderInUse(`The data folder ${folder} is in use by process ${id}. End that one first.`)
    rmSync(file, { force: true })
    const taken = take(file)
    await wait(50) // of two that take over at the same moment, the later one has replaced the lock by now
    if (!taken || ownerOf(file) !== processName(process.pid)) {
      throw new FolderInUse(`The data folder ${folder} was just taken by another process.`)
    }
  }
  return () => rmSync(file, { force: true })
}
