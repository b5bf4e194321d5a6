import { once } from 'node:events'
import { createServer } from 'node:net'
import { fileURLToPath } from 'node:url'
import { emptyDataFolder } from './dataFolder.ts'
import { demoSignIns } from './demo/staff.ts'
import { loadAll } from './gateway/functions.ts'
import { type BackendOptions, startBackend } from './server.ts'
import { openServerData } from './serverData.ts'

const inProject = (path: string) => fileURLToPath(new URL(`../${path}`, import.meta.url))
const dataDir = inProject('.data/backend')
const { DATABASE_URL: address, FILES: files = inProject('.data/files'), PORT: port = 54321, HOST: host = '127.0.0.1' } = process.env
const withDemo = process.argv.includes('--demo')

/** On a server the backend also delivers the built application. */
async function dataOptions(): Promise<BackendOptions> {
  if (!address) return { dataDir }
  return { store: await openServerData(address, { files, withDemo }), site: inProject('dist'), updates: inProject('updates') }
}

async function start() {
  // The address comes first: a new version that is started beside the running one must not change its database.
  const place = createServer((socket) => socket.destroy()).listen(Number(port), host)
  await once(place, 'listening')
  const options = await dataOptions()
  await once(place.close(), 'close')
  const backend = await startBackend({ ...options, port: Number(port), host })
  console.log(`Backend at ${backend.url}, data ${address ? `on the server, files in ${files}` : `in ${dataDir}`}`)
  process.send?.({ url: backend.url, ...((!address || withDemo) && demoSignIns) })

  let ending = false
  async function end() {
    if (ending) return
    ending = true
    await backend.close()
    process.exit()
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'disconnect']) process.on(signal, end)
  if (address) await loadAll()
}

async function reset() {
  if (address) throw new Error('The data on a server are never begun anew from here.')
  await emptyDataFolder(dataDir)
  console.log('The data are gone. The next start begins with a fresh demo pharmacy.')
}

try {
  await (process.argv[2] === 'reset' ? reset() : start())
} catch (error) {
  // A name with several addresses, none of which answers, gives an error without words.
  console.error((error instanceof Error && error.message) || error)
  process.exit(1)
}
