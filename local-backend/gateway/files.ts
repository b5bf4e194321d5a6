import { mkdirSync } from 'node:fs'
import { readdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

/** Contents of stored objects, under names that the gateway draws itself. */
export type Files = ReturnType<typeof filesIn>

export function filesIn(folder: string) {
  mkdirSync(folder, { recursive: true })
  return {
    names: () => readdir(folder),
    read: (name: string) => readFile(join(folder, name)),
    write: (name: string, content: Uint8Array) => writeFile(join(folder, name), content, { flush: true }),
    remove: (names: string[]) => Promise.all(names.map((name) => rm(join(folder, name), { force: true }))),
  }
}
