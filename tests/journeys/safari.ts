import '../setup.ts'
import { spawn } from 'node:child_process'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'
import { pipeline } from 'node:stream'
import { setTimeout as pause } from 'node:timers/promises'
import { startBackend } from '../../local-backend/server.ts'
import { addPharmacy, testPassword } from '../../local-backend/testPeople.ts'

// What a user does every day, in the engine of Safari, which no other test opens. Build the application first.

const PORT = 20_000 + (process.pid % 20_000)
const LIMIT_MS = 10_000

const backend = await startBackend({ site: 'dist' })
const { code, director } = await addPharmacy(backend)

let isCut = false
const phones = new Set<Socket>()
const line = createServer((phone) => {
  if (isCut) return phone.destroy()
  phones.add(phone)
  pipeline(phone, connect(Number(new URL(backend.url).port)), phone, () => phones.delete(phone))
})
await new Promise<void>((resolve) => line.listen(0, '127.0.0.1', resolve))

async function cutLine(ms: number) {
  isCut = true
  for (const phone of phones) phone.destroy()
  await pause(ms)
  isCut = false
}

const driver = spawn('xvfb-run', ['-a', 'WebKitWebDriver', `--port=${PORT}`], { stdio: 'inherit', detached: true })

/** Tries again until it succeeds: the page takes its time. */
async function until<T>(what: string, attempt: () => Promise<T>): Promise<T> {
  for (const end = Date.now() + LIMIT_MS; Date.now() < end; await new Promise((resolve) => setTimeout(resolve, 100))) {
    const result = await attempt().catch(() => undefined)
    if (result !== undefined) return result
  }
  throw new Error(`In vain: ${what}`)
}

async function call(path: string, body: object) {
  const answer = await fetch(`http://127.0.0.1:${PORT}/session${path}`, { method: 'POST', body: JSON.stringify(body) })
  const { value } = await answer.json()
  if (!answer.ok) throw new Error(value.message)
  return value
}

const idOf = (element: object) => Object.values(element).join()
const field = (label: string) => `//*[@id = //label[normalize-space() = "${label}"]/@for]`
const button = (name: string) => `//*[self::button or @role = "option"][normalize-space() = "${name}" or @aria-label = "${name}"]`
const text = (part: string) => `//*[contains(text(), "${part}")]`

async function journey(browser: string) {
  const open = (path: string) => call(`${browser}/url`, { url: `http://127.0.0.1:${(line.address() as AddressInfo).port}${path}` })
  const run = (script: string) => call(`${browser}/execute/sync`, { script, args: [] })
  const see = (path: string) => until(path, () => call(`${browser}/element`, { using: 'xpath', value: path }))
  const tap = (path: string) => until(path, async () => call(`${browser}/element/${idOf(await see(path))}/click`, {}))
  const fill = (label: string, text: string) =>
    until(label, async () => call(`${browser}/element/${idOf(await see(field(label)))}/value`, { text }))
  const setNetwork = (isThere: boolean) =>
    run(`Object.defineProperty(navigator, 'onLine', { value: ${isThere}, configurable: true })
      dispatchEvent(new Event('${isThere ? 'online' : 'offline'}'))`)

  await call(`${browser}/window/rect`, { width: 390, height: 844 })
  await open('/login')
  await run(`localStorage.setItem('perm_onboarding_done_v1', '1')`)
  await fill('Dorixona ID', code)
  await fill('Login', 'xodim')
  await fill('Parol', testPassword)
  await tap(button('Kirish'))
  await see(button('Menyuni ochish'))
  await cutLine(3000) // what is asked for in idle moments, such as the code of messages, gets lost
  // Each page that is left by an address is frozen, and may hold something that the next one needs.
  for (const path of ['/', '/sales', '/', '/', '/expenses']) {
    await see(button('Menyuni ochish'))
    await open(path)
  }

  await setNetwork(false)
  await fill("Miqdor (so'm) *", '30000')
  await tap(field('Turi *'))
  await tap(button('Transport'))
  await tap(button('Saqlash'))
  await see(text('Qurilmada saqlandi'))
  await setNetwork(true)
  await until('the expense arrives', async () => (await director.client.from('expenses').select('id').single().throwOnError()).data)
  await tap(button('Menyuni ochish'))
  await tap(button('Chiqish'))
  await see(field('Login'))
}

try {
  const { sessionId } = await until('the browser starts', () => call('', { capabilities: {} }))
  await journey(`/${sessionId}`)
  console.log('All went well.')
} finally {
  if (driver.pid) process.kill(-driver.pid)
  line.close()
  await backend.close()
}
