import { randomUUID } from 'node:crypto'
import { linkSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'

/** Number and, where the system tells it, start time of a running process: numbers are used again, above all in containers. */
export function processName(id: number): string | undefined {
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

/** Whether the process that once had this name still runs. */
export const isRunning = (name: string) => Number.parseInt(name, 10) > 0 && processName(Number.parseInt(name, 10)) === name

const ownerOf = (file: string) => {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return ''
  }
}

/** The name appears together with the owner in it, and only once. */
function isLinked(ticket: string, file: string): boolean {
  try {
    linkSync(ticket, file)
    return true
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error
    return false
  }
}

class FolderInUse extends Error {}

/**
 * Takes a folder for this process, or throws when another one works in it: a database that two processes write loses rows
 * without a word. A lock left behind by a dead process is taken over. Returns the call that gives the folder free.
 *
 * Locks are numbered and the last one counts. It is never removed, only followed by the next: so of many that find a free folder at
 * the same moment, one gets it.
 */
export function lockFolder(folder: string): () => void {
  const fileOf = (number: number) => join(folder, `lock-${number}`)
  const numbers = () => readdirSync(folder).flatMap((name) => Number(/^lock-(\d+)$/.exec(name)?.[1] ?? []))
  const ticket = join(folder, `ticket-${randomUUID()}`)
  writeFileSync(ticket, `${processName(process.pid)}`)
  try {
    while (true) {
      const last = Math.max(0, ...numbers())
      const owner = ownerOf(fileOf(last))
      if (isRunning(owner)) {
        throw new FolderInUse(`The data folder ${folder} is in use by process ${Number.parseInt(owner, 10)}. End that one first.`)
      }
      const own = fileOf(last + 1)
      if (!isLinked(ticket, own)) continue
      const others = numbers().filter((number) => number !== last + 1)
      if (others.some((number) => number > last)) rmSync(own, { force: true })
      else {
        for (const old of others) rmSync(fileOf(old), { force: true })
        return () => writeFileSync(own, '')
      }
    }
  } finally {
    rmSync(ticket)
  }
}

/** Waits while another process works in the folder. */
export async function lockWhenFree(folder: string): Promise<() => void> {
  while (true) {
    try {
      return lockFolder(folder)
    } catch (error) {
      if (!(error instanceof FolderInUse)) throw error
      await wait(100)
    }
  }
}
