// Starts the local backend with the demo pharmacy, and the application. With --host, phones in the same network reach it too.
// With the setting DATABASE_URL the data lie on a PostgreSQL server, and the backend delivers the built application itself.
import { spawn } from 'node:child_process'
import { buildApplication } from './build.mjs'
import { installPackages } from './packages.mjs'

const forPhones = process.argv.includes('--host')
const isOnServer = Boolean(process.env.DATABASE_URL)
let application
let ending = false

// Ctrl+C reaches the backend too; this program waits for it, so that the data are closed properly.
function end() {
  ending = true
  backend.kill('SIGTERM')
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, end)
// A SIGTERM for npm ends npm and its shell, but does not come this far.
const { ppid: shell } = process
if (process.env.npm_lifecycle_event) setInterval(() => process.ppid !== shell && !ending && end(), 500).unref()

installPackages()
if (isOnServer) buildApplication()
// Port 0: the backend takes any free one. Only the application's server speaks to it.
const backend = spawn(process.execPath, ['--import', 'tsx', 'local-backend/main.ts', ...process.argv.slice(2)], {
  stdio: ['ignore', 'inherit', 'inherit', 'ipc'],
  env: { ...process.env, ...(!isOnServer && { PORT: 0 }) },
})
backend.once('exit', async (code) => {
  await application?.close()
  process.exit(ending ? 0 : (code ?? 1))
})

async function serveForDevelopment(url) {
  process.env.LOCAL_BACKEND = url
  const { createLogger, createServer } = await import('vite')
  const customLogger = createLogger('warn')
  const { warn } = customLogger
  // What Vite finds in libraries nobody here can mend, and it would push the sign-ins out of sight.
  customLogger.warn = (text, options) => text.includes('/.data/vite/deps/') || warn(text, options)
  const port = Number(process.env.PORT) || undefined
  application = await createServer({ server: { host: forPhones || '127.0.0.1', port, strictPort: port !== undefined }, customLogger })
  await application.listen()
  const { local, network } = application.resolvedUrls
  return [local[0], ...network.map((address) => `\nOn a phone in the same network: ${address}`)].join('')
}

backend.once('message', async ({ url, pharmacy, password, people = [] }) => {
  let addresses = url
  try {
    if (!isOnServer) addresses = await serveForDevelopment(url)
  } catch (error) {
    console.error(error)
    return backend.kill('SIGTERM')
  }
  const signIns = people.map(({ role, name, login }) => `\n  ${role.padEnd(9)} ${login.padEnd(9)} ${name}`)
  console.log(`
Volmira runs at ${addresses}
${pharmacy ? `\nDorixona ID ${pharmacy}, parol ${password}${signIns.join('')}\n` : ''}
Ctrl+C ends it. The data stay${isOnServer ? '' : '; "npm run reset" begins anew'}.`)
  // Editor and type check need the table types; the application runs without them.
  if (!isOnServer) spawn('npm', ['run', '--silent', 'types'], { stdio: 'inherit' })
})
