import { mkdirSync } from 'node:fs'
import { open, readdir, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable } from 'node:stream'

/** Contents of stored objects, under names that the gateway draws itself. */
export type Files = ReturnType<typeof filesIn>

export function filesIn(folder: string) {
  mkdirSync(folder, { recursive: true })
  return {
    names: () => readdir(folder),
    /** Piece by piece: phones that all fetch an update need not each have a copy of it in memory. */
    async read(name: string) {
      const file = await open(join(folder, name))
      const { size } = await file.stat()
      return { size, content: Readable.toWeb(file.createReadStream()) as ReadableStream }
    },
    /** Whole or not at all: a full disk cuts it off. */
    async write(name: string, content: Uint8Array) {
      const file = join(folder, name)
      try {
        await writeFile(file, content, { flush: true })
      } catch (error) {
        await rm(file, { force: true })
        throw error
      }
    },
    remove: (names: string[]) => Promise.all(names.map((name) => rm(join(folder, name), { force: true }))),
  }
}
