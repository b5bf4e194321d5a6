import { existsSync, mkdirSync, renameSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { lockWhenFree } from '../../local-backend/lock.ts'

/**
 * Builds a page that is no part of the application, once for all workers of this run. It lies in the answered folder at its own path,
 * its scripts and styles beside it.
 */
export async function buildPage(page: string, base = '/'): Promise<string> {
  const home = join(tmpdir(), page.replaceAll('/', '-'))
  const folder = join(home, 'built')
  mkdirSync(home, { recursive: true })
  const unlock = await lockWhenFree(home)
  try {
    if (existsSync(folder)) return folder
    const outDir = join(home, 'unfinished')
    await build({ base, logLevel: 'warn', build: { outDir, emptyOutDir: true, rolldownOptions: { input: page } } })
    renameSync(outDir, folder)
    return folder
  } finally {
    unlock()
  }
}
