// Starts the local backend with the demo pharmacy, and the application.
import { spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { installPackages } from './packages.mjs'

const isFree = (port) =>
  new Promise((answer) => {
    const server = createServer()
    server.once('error', () => answer(false))
    server.listen(port, '127.0.0.1', () => server.close(() => answer(true)))
  })

async function freePort(first, last) {
  for (let port = first; port <= last; port++) {
    if (await isFree(port)) return port
    console.log(`Port ${port} is taken, trying the next one.`)
  }
  console.error(`The ports ${first} to ${last} are all taken. End one of the programs that use them and start again.`)
  process.exit(1)
}

const running = new Set()
let ending = false

/** A program that ends when this one does, and ends this one when it ends by itself. */
function launch(command, args, options) {
  const program = spawn(command, args, { stdio: ['ignore', 'inherit', 'inherit', 'ipc'], ...options })
  running.add(program)
  program.once('exit', (code) => {
    running.delete(program)
    if (!ending) process.exitCode = code ?? 1
    endAll()
  })
  return program
}

function endAll() {
  ending = true
  for (const program of running) program.kill('SIGTERM')
}

async function untilItAnswers(address) {
  while (!ending && !(await fetch(address).catch(() => undefined))) await wait(100)
}

installPackages()
const backendPort = await freePort(54321, 54329)
const applicationPort = await freePort(5173, 5179)

// Ctrl+C reaches the programs too; this one waits for them, so that the data are closed properly.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, endAll)

const backend = launch(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], { env: { ...process.env, PORT: backendPort } })
backend.once('message', async ({ pharmacy, password, people }) => {
  const address = `http://127.0.0.1:${applicationPort}`
  // The application's server passes on addresses that name hundreds of records: more than Node reads by itself.
  const NODE_OPTIONS = `${process.env.NODE_OPTIONS ?? ''} --max-http-header-size=1048576`
  const env = { ...process.env, LOCAL_BACKEND: `http://127.0.0.1:${backendPort}`, NODE_OPTIONS }
  launch('vite', ['--host', '127.0.0.1', '--port', applicationPort, '--strictPort', '--logLevel', 'warn'], { env })
  await untilItAnswers(address)
  if (ending) return
  console.log(`
Volmira runs at ${address}

Dorixona ID ${pharmacy}, parol ${password}
${people.map(({ role, name, login }) => `  ${role.padEnd(9)} ${login.padEnd(9)} ${name}`).join('\n')}

Ctrl+C ends it. The data stay; "npm run reset" begins anew.`)
  // Editor and type check need the table types; the application runs without them.
  spawn('npm', ['run', '--silent', 'types'], { stdio: 'inherit' })
})
