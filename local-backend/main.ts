import { fileURLToPath } from 'node:url'
import { emptyDataFolder } from './dataFolder.ts'
import { demoSignIns } from './demo/staff.ts'
import { startBackend } from './server.ts'

const dataDir = fileURLToPath(new URL('../.data/backend', import.meta.url))

async function start() {
  const backend = await startBackend({ dataDir, port: Number(process.env.PORT ?? 54321), host: process.env.HOST })
  console.log(`Backend at ${backend.url}, data in ${dataDir}`)
  process.send?.({ url: backend.url, ...demoSignIns })

  let ending = false
  async function end() {
    if (ending) return
    ending = true
    await backend.close()
    process.exit()
  }
  for (const signal of ['SIGINT', 'SIGTERM', 'disconnect']) process.on(signal, end)
}

try {
  if (process.argv[2] === 'reset') {
    await emptyDataFolder(dataDir)
    console.log('The data are gone. The next start begins with a fresh demo pharmacy.')
  } else await start()
} catch (error) {
  console.error(error instanceof Error ? error.message : error)
  process.exit(1)
}
