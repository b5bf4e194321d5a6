import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTemporaryData, type Store } from './dataFolder.ts'
import { type RunningBackend, startBackend } from './server.ts'
import { clientOf, type SignedIn } from './testPeople.ts'

// A new pharmacy lives some days in which nobody presses anything. At each moment the server is started anew: what it missed while it was
// down it catches up with.

let store: Store
let backend: RunningBackend
let updates: string

beforeAll(async () => {
  store = await openTemporaryData('schema')
  updates = join(store.files, '..', 'updates')
  mkdirSync(updates)
})
afterAll(async () => {
  await backend.close()
  await store.close()
})

async function startAt(moment: string) {
  await backend?.close()
  await store.database.owner.exec(
    `create or replace function app.app_now() returns timestamptz language sql stable as $$ select '2026-${moment}:00+05:00'::timestamptz $$`,
  )
  backend = await startBackend({ store: { ...store, close: async () => {} }, updates })
}

async function call(name: string, body: object, token = backend.anonKey) {
  const headers = { apikey: backend.anonKey, authorization: `Bearer ${token}`, 'content-type': 'application/json' }
  return (await fetch(`${backend.url}/functions/v1/${name}`, { method: 'POST', headers, body: JSON.stringify(body) })).json()
}

/** One row a line, its columns with blanks between. */
const soon = (sql: string) =>
  expect.poll(async () => (await store.database.owner.query<{ row: string }>(sql)).rows.map(({ row }) => row), { timeout: 5000 })

it('ends forgotten shifts, rates branches, reminds clients, forgets old positions and brings updates', async () => {
  await startAt('03-02T08:00') // a Monday
  const phone = '+998 90 123 45 67'
  const password = 'parol-123'
  const founder = { name: 'Shifo', inn: '305123456', director_name: 'Aziza Karimova', phone, login: 'aziza', password }
  const { code, ...session } = await call('volmira-register', founder)
  const director = await clientOf(backend, session)
  const { data: branch } = await director.from('branches').insert({ nom: 'Chilonzor' }).select('id').single().throwOnError()
  const person = { ism: 'Dilnoza', username: 'dilnoza', role: 'menejer', branch_id: branch.id, telefon: phone, password }
  const { user_id } = await call('create-user', person, session.access_token)
  const signedIn: SignedIn['session'] = await call('volmira-login', { code, login: 'dilnoza', password })

  await startAt('03-02T08:55')
  const manager = await clientOf(backend, signedIn)
  const { data: shift } = await manager.from('attendance').insert({ user_id, branch_id: branch.id }).select('id').single().throwOnError()
  const place = { user_id, attendance_id: shift.id, latitude: 41.2757, longitude: 69.2041, accuracy: 10, is_inside_radius: true }
  await manager.from('attendance_location_logs').insert(place).throwOnError()
  const debt = { branch_id: branch.id, client_name: 'Vali', phone, amount: 100_000, due_date: '2026-03-03', employee_id: user_id }
  await manager
    .from('client_debts')
    .insert({ ...debt, created_by_employee_id: user_id })
    .throwOnError()

  const shifts = `select concat_ws(' ', to_char(ketdim_vaqt at time zone 'Asia/Tashkent', 'DD HH24:MI'), status, needs_review) as row from attendance`
  const reminders = `select template_key as row from notification_outbox where template_key like '%reminder%'`
  const ratings = `select concat_ws(' ', rating_score, to_char(rating_updated_at at time zone 'Asia/Tashkent', 'DD HH24:MI')) as row from branches`
  for (const moment of ['03-03T09:20', '03-03T09:40']) {
    await startAt(moment) // it was down at nine
    await soon(reminders).toEqual(['client_debt_reminder_due'])
  }
  await soon(ratings).toEqual(['50.0 03 09:20']) // in time, but without a sale
  await soon(shifts).toEqual(['normal f'])

  writeFileSync(join(updates, 'latest.json'), '{"version_code": 9}')
  await startAt('03-03T20:56')
  await soon(shifts).toEqual(['02 18:00 auto_closed_day_end t'])
  const update = await fetch(`${backend.url}/storage/v1/object/public/app-updates/latest.json`)
  expect(await update.json()).toEqual({ version_code: 9 })

  const places = 'select accuracy as row from attendance_location_logs'
  await startAt('05-31T08:54')
  await soon(places).toEqual([10])
  await startAt('05-31T08:56')
  await soon(places).toEqual([])
})
