import { readdirSync } from 'node:fs'
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest'
import { strangersPasswords } from '../gateway/strangers.ts'
import { countWrongPasswords } from '../gateway/wrongPasswords.ts'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, testPassword } from '../testPeople.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

type Answer = { error?: string; code: string; access_token: string; refresh_token: string }

async function call(name: string, body: object, headers = {}): Promise<{ status: number; body: Answer }> {
  const answer = await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', body: JSON.stringify(body), headers })
  return { status: answer.status, body: (await answer.json()) as Answer }
}

const form = {
  name: ' Shifo ',
  inn: '305123456',
  director_name: 'Aziza Karimova',
  phone: '+998 90 123 45 67',
  login: 'aziza_1',
  password: 'Maxfiy-2026',
}

it('answers no other function to a caller without a session', async () => {
  const names = readdirSync(import.meta.dirname).flatMap((file) => /^([\w-]+)\.ts$/.exec(file)?.[1] ?? [])
  const answers = await Promise.all(names.map(async (name) => [name, (await call(name, {})).status]))
  expect(answers.filter(([, status]) => status !== 401)).toEqual([['volmira-register', 400]])
})

it('registers a pharmacy once, and signs its director in', async () => {
  const mistakes = [{ name: ' ' }, { inn: '12' }, { director_name: '' }, { phone: '+998 90' }, { login: 'Aziza!' }, { password: 'qisqa' }]
  for (const mistake of mistakes) expect((await call('volmira-register', { ...form, ...mistake })).status).toBe(400)

  const registered = await call('volmira-register', form)
  expect(registered).toMatchObject({ status: 200, body: { name: 'Shifo', access_token: expect.any(String) } })
  for (const other of [{ login: 'boshqa' }, { password: 'Boshqa-2026' }]) {
    const again = await call('volmira-register', { ...form, ...other })
    expect(again).toEqual({ status: 409, body: { error: "Bu STIR bilan dorixona allaqachon ro'yxatdan o'tgan" } })
  }
  const { owner } = backend.database
  expect((await owner.query('select from auth.accounts')).rows).toHaveLength(1)

  const { code } = registered.body
  const afterLostAnswer = await call('volmira-register', form)
  expect(afterLostAnswer).toMatchObject({ status: 200, body: { code, name: 'Shifo', access_token: expect.any(String) } })
  const signIn = (more: object = {}) => call('volmira-login', { code, login: form.login, password: form.password, ...more })
  expect((await signIn()).body).toMatchObject({ pharmacy: { name: 'Shifo', code, director: form.director_name } })
  const refusal = { status: 401, body: { error: "Dorixona ID, login yoki parol noto'g'ri" } }
  for (const wrong of [{ code: '000000' }, { login: 'yoq' }, { password: 'xato' }, { password: null }]) {
    expect(await signIn(wrong)).toEqual(refusal)
  }
  expect((await owner.query('select identifier, attempt_count from login_attempts')).rows).toEqual([
    { identifier: `aziza_1@${code}`, attempt_count: 3 },
  ])

  for (const [status, answer] of Object.entries({ pending: 200, blocked: 403, disabled: 403 })) {
    await owner.query('update profiles set status = $1', [status])
    expect((await signIn()).status).toBe(answer)
  }
  expect((await owner.query('select from auth.sessions')).rows).toEqual([])
})

describe('wrong passwords in a row', () => {
  /** As the proxy says it: whoever asks may have invented the address before the last. */
  const from = (address: string) => ({ 'x-forwarded-for': `${Math.random()}, ${address}` })
  const statusesOf = async (calls: Promise<{ status: number }>[]) => (await Promise.all(calls)).map(({ status }) => status).sort()

  it('close a login for a while to where they come from, and to nobody else', async () => {
    const { code, director, manager } = await addPharmacy(backend)
    const signIn = (login: string, password: string, address: string, device_id?: string) =>
      call('volmira-login', { code, login, password, device_id }, from(address))
    await director.client.from('app_clients').insert({ user_id: director.id, device_id: 'phone', platform: 'web' })

    const shop = '2001:db8:7::1'
    const guesses = Array.from({ length: 8 }, (_, i) => signIn('direktor', `xato-${i}`, `2001:db8:7:${i}::ffff:${i}`))
    expect(await statusesOf(guesses)).toEqual([401, 401, 401, 401, 401, 429, 429, 429])
    expect(await signIn('DİREKTOR', testPassword, shop, 'invented')).toEqual({
      status: 429,
      body: { error: "Noto'g'ri urinishlar juda ko'p. 1 daqiqadan keyin qayta urinib ko'ring." },
    })
    const others = [signIn('direktor', testPassword, '2001:db8:8::1'), signIn('menejer', testPassword, shop)]
    expect(await statusesOf([...others, signIn('direktor', testPassword, shop, 'phone')])).toEqual([200, 200, 200])
    const shown = director.client.from('login_attempts').select('ip_address, attempt_count, blocked_until')
    expect((await shown).data).toEqual([{ ip_address: '2001:db8:7', attempt_count: 5, blocked_until: expect.any(String) }])
    expect((await manager.client.from('login_attempts').select()).data).toEqual([])
  })

  it('cost longer each time, an hour at most, until a right one ends the row', () => {
    vi.useFakeTimers()
    const passwords = countWrongPasswords()
    const minutes = () => Math.max(0, passwords.begin('aziza').openAt - Date.now()) / 60_000
    const pauses = Array.from({ length: 13 }, () => {
      vi.advanceTimersByTime(3_600_000)
      return minutes()
    })
    expect(pauses).toEqual([0, 0, 0, 0, 1, 2, 4, 8, 16, 32, 60, 60, 60])
    passwords.end('aziza')
    expect(minutes()).toBe(0)
    vi.useRealTimers()
  })

  it('from anywhere close an account to phones that it does not know, until the director gives a new password', async () => {
    const { code, director, manager } = await addPharmacy(backend)
    const signIn = async (password: string, device_id: string) =>
      (await call('volmira-login', { code, login: 'menejer', password, device_id }, from(`${Math.random()}`))).status
    await manager.client.from('app_clients').insert({ user_id: manager.id, device_id: 'own', platform: 'web' })
    for (let i = 0; i < 99; i++) strangersPasswords.begin(manager.id)

    expect([await signIn('xato', 'new'), await signIn(testPassword, 'new'), await signIn(testPassword, 'own')]).toEqual([401, 429, 200])
    await director.client.functions.invoke('update-user-credentials', { body: { user_id: manager.id, new_password: 'yangi-parol' } })
    expect(await signIn('yangi-parol', 'new')).toBe(200)
  })

  it('keep one address in line, but neither another one nor a known phone behind it', async () => {
    const { code, director } = await addPharmacy(backend)
    await director.client.from('app_clients').insert({ user_id: director.id, device_id: 'phone', platform: 'web' })
    const signIn = (address: string, device_id?: string) =>
      call('volmira-login', { code, login: 'direktor', password: testPassword, device_id }, from(address))
    const storm = Array.from({ length: 40 }, (_, i) => call('volmira-login', { code, login: `nobody-${i}`, password: 'x' }, from('storm')))
    expect(await statusesOf([signIn('shop'), signIn('storm', 'phone')])).toEqual([200, 200])
    expect(await statusesOf(storm)).toContain(429)
  })
})
