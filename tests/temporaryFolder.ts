import { chmodSync, mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isRunning, processName } from '../local-backend/lock.ts'

const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 3 })

/**
 * Gives this run a temporary folder of its own, which its workers use for everything: they are ended without a chance to tidy up.
 * Returns the call that removes it. What killed runs have left goes at once.
 */
export function takeTemporaryFolder(): () => void {
  const home = tmpdir()
  const prefix = 'volmira-tests-'
  for (const name of readdirSync(home)) {
    const [owner] = name.startsWith(prefix) ? name.slice(prefix.length).split('-') : []
    if (owner && !isRunning(owner.replace('.', ' '))) remove(join(home, name))
  }
  const folder = mkdtempSync(join(home, `${prefix}${processName(process.pid)?.replace(' ', '.')}-`))
  chmodSync(folder, 0o711) // a database server of the tests may run as another user
  process.env.TMPDIR = folder
  return () => remove(folder)
}
