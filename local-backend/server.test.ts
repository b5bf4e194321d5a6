import { execFile } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { get as rawGet, request as rawRequest } from 'node:http'
import { connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { publicKey } from './publicKey.ts'
import { type RunningBackend, startBackend } from './server.ts'
import { openEmptyData } from './testDatabase.ts'
import { addPharmacy, type Pharmacy, type SignedIn } from './testPeople.ts'

let backend: RunningBackend
let pharmacy: Pharmacy

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData(), tokenSeconds: 1000 })
  pharmacy = await addPharmacy(backend)
})
afterAll(() => backend.close())

const get = (path: string, bearer: string) => fetch(backend.url + path, { headers: { authorization: `Bearer ${bearer}` } })

describe('backend', () => {
  it('answers 200 parallel requests, faulty ones among them', async () => {
    const { access_token } = pharmacy.director.session
    const paths = ['/rest/v1/branches?select=nom', '/rest/v1/no_such_table', '/storage/v1/object/list/%ff', '/functions/v1/none']
    const statuses = await Promise.all(Array.from({ length: 200 }, async (_, i) => (await get(paths[i % 4] ?? '', access_token)).status))
    expect(statuses.slice(0, 4)).toEqual([200, 404, 400, 404])
    expect(new Set(statuses).size).toBe(3)
  })

  it('has one address for each call, so that a proxy can close it', async () => {
    const statusOf = (path: string) =>
      new Promise((resolve) => rawGet(backend.url, { path }, (answer) => resolve(answer.resume().statusCode)))
    const others = ['/auth/v1\\health', '/auth/v1/%2e/health', '/auth/v1/health#']
    expect(await Promise.all(['/auth/v1/health', ...others].map(statusOf))).toEqual([200, 400, 400, 400])
  })

  it('refuses broken and expired tokens and takes the public key for nobody', async () => {
    const { access_token } = pharmacy.director.session
    const [head, , signature] = access_token.split('.')
    const forged = `${head}.${btoa(JSON.stringify({ sub: pharmacy.director.id, role: 'service_role', exp: 9e9 }))}.${signature}`
    for (const token of ['x', forged, access_token.slice(0, -2)]) {
      const answer = await get('/rest/v1/branches', token)
      expect([answer.status, (await answer.json()).code]).toEqual([401, 'PGRST301'])
      expect(answer.headers.get('access-control-allow-origin')).toBe('*')
    }
    expect((await get('/auth/v1/health', 'x')).status).toBe(200)
    expect((await get('/rest/v1/branches', publicKey)).status).toBe(403)
  })

  it('takes nothing large from strangers, and tells a phone whose token ran out to renew it', async () => {
    const send = async (bearer: string, megabytes: number) => {
      const headers = { authorization: `Bearer ${bearer}`, 'content-type': 'image/png' }
      const body = new Uint8Array(megabytes * 1_000_000)
      const answer = await fetch(`${backend.url}/storage/v1/object/avatars/none/1.png`, { method: 'POST', headers, body })
      return [answer.status, (await answer.json()).code]
    }
    for (const token of ['x', publicKey]) expect(await send(token, 1)).toEqual([401, 'PGRST301'])
    expect(await send(pharmacy.director.session.access_token, 1)).toEqual([403, '42501'])
    expect(await send(pharmacy.director.session.access_token, 11)).toEqual([413, 'too_large'])
  })

  it('reads six uploads of an account and ten of a pharmacy at a time, and goes on with other requests while they stall', async () => {
    const upload = ({ session }: SignedIn, answered?: (status?: number) => void) => {
      const headers = { authorization: `Bearer ${session.access_token}`, 'content-length': 200_000 }
      const address = `${backend.url}/storage/v1/object/avatars/none/1.png`
      const request = rawRequest(address, { method: 'POST', agent: false, headers }, (answer) => answered?.(answer.resume().statusCode))
      return request.on('error', () => {})
    }
    const { director, manager, employee } = pharmacy
    const stalled = [...Array(6).fill(director), ...Array(4).fill(manager)].map((person) => upload(person))
    for (const request of stalled) request.write('a part')
    await wait(300)
    const others = [director, employee].map((person) => new Promise((done) => upload(person, done).end(Buffer.alloc(200_000))))
    expect((await get('/rest/v1/branches', director.session.access_token)).status).toBe(200)
    expect(await Promise.race([...others, wait(300, 'waits')])).toBe('waits')
    stalled[0]?.destroy()
    expect(await Promise.all(others)).toEqual([403, 403])
    for (const request of stalled) request.destroy()
  })

  it('reads an address that names a thousand records, but not from strangers', async () => {
    const path = `/rest/v1/sales?id=in.(${Array(1000).fill(pharmacy.id).join()})`
    const asked = await fetch(backend.url + path, { method: 'OPTIONS' }) // by the browser, which tells no token yet
    const { status } = await get(path, pharmacy.director.session.access_token)
    expect([asked.status, status, (await get(path, publicKey)).status]).toEqual([204, 200, 401])
  })

  it('answers what comes on one connection one after the other', async () => {
    const file = `pharmacy-logos/${pharmacy.id}/1.png`
    const headers = `host: localhost\r\nauthorization: Bearer ${pharmacy.director.session.access_token}\r\n`
    const socket = connect(Number(new URL(backend.url).port), '127.0.0.1')
    socket.write(`POST /storage/v1/object/${file} HTTP/1.1\r\n${headers}content-length: 4\r\n\r\nlogo`)
    socket.write(`GET /storage/v1/object/public/${file} HTTP/1.1\r\n${headers}connection: close\r\n\r\n`)
    expect((await text(socket)).match(/HTTP.1.1 \d+|logo$/g)).toEqual(['HTTP/1.1 200', 'HTTP/1.1 200', 'logo'])
  })

  it('sends a long answer compressed to who takes it so', async () => {
    const sent = async (encoding: string) => {
      const headers = { authorization: `Bearer ${pharmacy.director.session.access_token}`, 'accept-encoding': encoding }
      const answer = await fetch(`${backend.url}/rest/v1/module_guides?select=*,again:steps`, { headers })
      return {
        encoding: answer.headers.get('content-encoding'),
        size: Number(answer.headers.get('content-length')),
        text: await answer.text(),
      }
    }
    const [plain, packed] = [await sent('identity'), await sent('gzip')]
    expect([plain.encoding, packed.encoding, packed.text]).toEqual([null, 'gzip', plain.text])
    expect(plain.size).toBeGreaterThan(10_000)
  })

  it('allows the headers that a page on another origin asks for', async () => {
    const headers = { origin: 'https://localhost', 'access-control-request-headers': 'authorization,x-device-token' }
    const answer = await fetch(`${backend.url}/rest/v1/sales`, { method: 'OPTIONS', headers })
    expect([answer.status, answer.headers.get('access-control-allow-headers')]).toEqual([204, 'authorization,x-device-token'])
  })

  it('turns to no database while another one runs at its address', async () => {
    const env = { ...process.env, DATABASE_URL: 'postgres://nobody@127.0.0.1:1/none', PORT: new URL(backend.url).port }
    // It would wait there for a database that does not answer.
    const second = promisify(execFile)(process.execPath, ['--import', 'tsx', 'local-backend/main.ts'], { env, timeout: 40_000 })
    await expect(second).rejects.toMatchObject({ stdout: '', stderr: expect.stringContaining('address already in use') })
  })

  it('keeps its data folder to itself and finds everything again at the next start', async () => {
    const dataDir = mkdtempSync(join(tmpdir(), 'volmira-test-'))
    writeFileSync(join(dataDir, 'lock-1'), '999999 1') // left behind by a process that is dead
    const first = await startBackend({ dataDir })
    const { director } = await addPharmacy(first)
    await expect(startBackend({ dataDir })).rejects.toThrow('in use by process')
    await first.close()

    const second = await startBackend({ dataDir })
    const answer = await fetch(`${second.url}/auth/v1/user`, { headers: { authorization: `Bearer ${director.session.access_token}` } })
    expect((await answer.json()).id).toBe(director.id)
    await second.close()
    rmSync(dataDir, { recursive: true })
  }, 300_000) // the first start may have to play the demo
})
