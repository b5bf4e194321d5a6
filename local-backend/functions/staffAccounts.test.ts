import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, type Pharmacy, type SignedIn } from '../testPeople.ts'

let backend: RunningBackend
let pharmacy: Pharmacy

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
  pharmacy = await addPharmacy(backend)
})
afterAll(() => backend.close())

const refusal = { error: 'Bu amal uchun ruxsat yo‘q' }

async function call(person: SignedIn, name: string, body: object): Promise<{ error?: string; user_id?: string; success?: boolean }> {
  return (await person.client.functions.invoke(name, { body })).data
}
async function signIn(login: string, password: string): Promise<number> {
  const body = JSON.stringify({ code: pharmacy.code, login, password })
  return (await fetch(`${backend.url}/functions/v1/volmira-login`, { method: 'POST', body })).status
}

it('gives a person an account, changes it and takes it back', async () => {
  const { director, manager, branches } = pharmacy
  const person = { username: 'sardor_01', password: 'kassa1', ism: 'Sardor', role: 'xodim', branch_id: branches[0], baza_maosh: 3_000_000 }
  const accounts = async () => (await backend.database.owner.query('select from auth.accounts')).rows.length
  const before = await accounts()
  expect(await call(manager, 'create-user', person)).toEqual(refusal)
  expect(await call(director, 'create-user', { ...person, password: 'qisqa' })).toEqual({
    error: "Parol kamida 6 belgidan iborat bo'lishi kerak",
  })
  expect(await call(director, 'create-user', { ...person, username: 'menejer' })).toEqual({ error: 'Bu login band' })
  expect(await accounts()).toBe(before)

  const { user_id } = await call(director, 'create-user', person)
  expect(await signIn('sardor_01', 'kassa1')).toBe(200)
  const update = (body: object, by = director) => call(by, 'update-user-credentials', { user_id, ...body })
  const sessions = async () =>
    (await backend.database.owner.query('select from auth.sessions where account_id = $1', [user_id])).rows.length

  expect(await update({ new_password: 'yangi1', sign_out_all: true }, manager)).toEqual(refusal)
  expect(await update({ new_password: 'yangi1', sign_out_all: true })).toEqual({ success: true })
  expect([await sessions(), await signIn('sardor_01', 'kassa1'), await signIn('sardor_01', 'yangi1')]).toEqual([0, 401, 200])
  expect(await update({ sign_out_all: true })).toEqual({ success: true })
  expect(await sessions()).toBe(0)
  expect(await update({ status: 'blocked' })).toEqual({ success: true })
  expect(await signIn('sardor_01', 'yangi1')).toBe(403)
  expect(await update({ user_id: director.id, status: 'blocked' })).toEqual(refusal)
  const { data: log } = await director.client
    .from('security_audit_log')
    .select('action, old_value, new_value')
    .eq('target_user_id', user_id)
    .order('created_at')
  expect(log).toEqual([
    { action: 'password_reset', old_value: null, new_value: null },
    { action: 'sign_out_all', old_value: null, new_value: null },
    { action: 'status_change', old_value: 'approved', new_value: 'blocked' },
  ])

  expect(await call(director, 'delete-user', { user_id: director.id })).toEqual(refusal)
  expect(await call(director, 'delete-user', { user_id })).toEqual({ success: true })
  expect(await accounts()).toBe(before)
})
