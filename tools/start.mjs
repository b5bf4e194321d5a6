// Starts the local backend with the demo pharmacy, and the application. With --host, phones in the same network reach it too.
import { spawn } from 'node:child_process'
import { installPackages } from './packages.mjs'

const forPhones = process.argv.includes('--host')
let application
let ending = false

// Ctrl+C reaches the backend too; this program waits for it, so that the data are closed properly.
function end() {
  ending = true
  backend.kill('SIGTERM')
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end)

installPackages()
// Port 0: the backend takes any free one. Only the application's server speaks to it.
const backend = spawn(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], {
  stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  env: { ...process.env, PORT: 0 },
})
backend.once('exit', async (code) => {
  await application?.close()
  process.exit(ending ? 0 : (code ?? 1))
})

backend.once('message', async ({ url, pharmacy, password, people }) => {
  try {
    process.env.LOCAL_BACKEND = url
    const { createServer } = await import('vite')
    application = await createServer({ server: { host: forPhones || '127.0.0.1' }, logLevel: 'warn' })
    await application.listen()
  } catch (error) {
    console.error(error)
    return backend.kill('SIGTERM')
  }
  const { local, network } = application.resolvedUrls
  console.log(`
Volmira runs at ${local[0]}${network.map((address) => `\nOn a phone in the same network: ${address}`).join('')}

Dorixona ID ${pharmacy}, parol ${password}
${people.map(({ role, name, login }) => `  ${role.padEnd(9)} ${login.padEnd(9)} ${name}`).join('\n')}

Ctrl+C ends it. The data stay; "npm run reset" begins anew.`)
  // Editor and type check need the table types; the application runs without them.
  spawn('npm', ['run', '--silent', 'types'], { stdio: 'inherit' })
})
