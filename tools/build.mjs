import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/** Packages, whose versions stand in the lock file, and what comes here while Volmira is built, runs and is looked after. */
const isOther = (name) => ['.git', '.data', 'android', 'dist', 'node_modules', 'updates'].includes(name) || name.endsWith('.log')

/** Every file of this version, in a fixed order. */
const filesIn = (folder) =>
  readdirSync(folder, { withFileTypes: true })
    .filter(({ name }) => !isOther(name))
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => (entry.isDirectory() ? filesIn(join(folder, entry.name)) : entry.isFile() ? join(folder, entry.name) : []))

/** Changes with the files of this version, and with the settings that are fixed in a build. */
function sourcesHash() {
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))
  const hash = createHash('sha256').update(JSON.stringify(settings.sort()))
  for (const file of filesIn('.')) hash.update(`${file}\0`).update(readFileSync(file))
  return hash.digest('hex')
}

/** Builds the application, unless an earlier start has built the same. */
export function buildApplication() {
  const mark = 'dist/made-from' // the next build removes it
  const hash = sourcesHash()
  if (existsSync(mark) && readFileSync(mark, 'utf8') === hash) return
  console.log('Building the application …')
  if (spawnSync('vite', ['build', '--logLevel=warn'], { stdio: 'inherit' }).status !== 0) process.exit(1)
  writeFileSync(mark, hash)
}
