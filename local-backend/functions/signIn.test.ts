import { readdirSync } from 'node:fs'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

type Answer = { error?: string; code: string; access_token: string; refresh_token: string }

async function call(name: string, body: object): Promise<{ status: number; body: Answer }> {
  const answer = await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', body: JSON.stringify(body) })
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
  const again = await call('volmira-register', { ...form, login: 'boshqa' })
  expect(again).toEqual({ status: 409, body: { error: "Bu STIR bilan dorixona allaqachon ro'yxatdan o'tgan" } })
  const { owner } = backend.database
  expect((await owner.query('select from auth.accounts')).rows).toHaveLength(1)

  const { code } = registered.body
  const signIn = (more: object = {}) => call('volmira-login', { code, login: form.login, password: form.password, ...more })
  expect((await signIn()).body).toMatchObject({ pharmacy: { name: 'Shifo', code, director: form.director_name } })
  const refusal = { status: 401, body: { error: "Dorixona ID, login yoki parol noto'g'ri" } }
  for (const wrong of [{ code: '000000' }, { login: 'yoq' }, { password: 'xato' }, { password: null }]) {
    expect(await signIn(wrong)).toEqual(refusal)
  }
  expect((await owner.query('select identifier, attempt_count from login_attempts')).rows).toEqual([
    { identifier: `aziza_1@${code}`, attempt_count: 2 },
  ])

  for (const [status, answer] of Object.entries({ pending: 200, blocked: 403, disabled: 403 })) {
    await owner.query('update profiles set status = $1', [status])
    expect((await signIn()).status).toBe(answer)
  }
  expect((await owner.query('select from auth.sessions')).rows).toEqual([])
})
