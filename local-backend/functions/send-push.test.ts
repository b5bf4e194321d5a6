import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, clientOf, type SignedIn } from '../testPeople.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

/** What was answered, or the reason of the refusal. */
const send = async ({ client }: Pick<SignedIn, 'client'>, body: object) => {
  const { data, error } = await client.functions.invoke('send-push', { body })
  const answer = error ? await error.context.json() : data
  return answer.error ?? answer
}

it("tells a branch's day once more, for its own director alone", async () => {
  const { director, manager, branches } = await addPharmacy(backend)
  const stranger = (await addPharmacy(backend)).director
  const [branch_id] = branches
  const sana = '2026-03-10'
  await director.client.from('sales').insert({ user_id: director.id, branch_id, sana, naxt: 5000 }).throwOnError()

  const resend = (person: Pick<SignedIn, 'client'>, request: object = {}) => send(person, { kind: 'resend', branch_id, sana, ...request })
  const refused = 'Bu amal uchun ruxsat yo‘q'
  for (const person of [manager, stranger, { client: await clientOf(backend) }]) expect(await resend(person)).toBe(refused)
  expect(await resend(director, { branch_id: "' or true --" })).toBe(refused)
  expect(await resend(director, { sana: '2026-03-11' })).toBe('Bu kun uchun savdo topilmadi')
  expect(await resend(director, { kind: 'toString' })).toBe('Bunday bildirishnoma yuborilmaydi')
  expect(await resend(director)).toEqual({ ok: true })

  // One of each went out with the sale itself.
  const { rows } = await backend.database.owner.query(
    `select (select count(*)::int from notification_outbox) as pushes, (select count(*)::int from notifications where user_id = $1) as notices`,
    [director.id],
  )
  expect(rows).toEqual([{ pushes: 2, notices: 2 }])
})

it('takes a broadcast to the people of a branch, and once more to the top for those who have not read it', async () => {
  const { director, manager, employee, branches } = await addPharmacy(backend)
  const audience = { audience_type: 'branches', audience_ids: [branches[0]] }
  const phone = { _token: `phone-${employee.id}`, _device_name: 'Redmi 9', _app_version: '1.1.0' }
  await employee.client.rpc('register_device_token', phone).throwOnError()
  expect(await send(director, { kind: 'broadcast_preview', ...audience })).toEqual({ ok: true, recipients: 2, with_push: 1 })

  const message = {
    kind: 'broadcast',
    title: 'Yig‘ilish',
    message: 'Ertaga 9:00',
    importance: 'high',
    link: 'https://example.com',
    ...audience,
  }
  expect(await send(director, { ...message, title: 'n'.repeat(61) })).toMatch(/^Sarlavha 60/)
  expect(await send(director, message)).toEqual({ ok: true, recipients: 2 })

  const { data: received } = await director.client
    .from('notifications')
    .select('user_id, type, message, link, broadcast_id')
    .eq('title', 'Yig‘ilish')
  const [{ broadcast_id } = { broadcast_id: '' }] = received ?? []
  const row = { type: 'alert', message: 'Ertaga 9:00\nhttps://example.com', link: null, broadcast_id: expect.any(String) }
  expect(received).toHaveLength(2)
  expect(received).toEqual(expect.arrayContaining([manager, employee].map(({ id }) => ({ ...row, user_id: id }))))

  const later = { user_id: employee.id, title: 'Navbat', message: 'Ertaga siz', type: 'info' }
  await manager.client.from('notifications').insert(later).throwOnError()
  expect(await send(director, { kind: 'broadcast_resend', broadcast_id })).toEqual({ ok: true, resent: 2 })
  const inbox = await employee.client.from('notifications').select('title').order('created_at', { ascending: false }).throwOnError()
  expect(inbox.data.map(({ title }) => title)).toEqual(['Yig‘ilish', 'Navbat'])
  await employee.client.from('notifications').update({ is_read: true }).eq('broadcast_id', broadcast_id).throwOnError()
  expect(await send(director, { kind: 'broadcast_resend', broadcast_id })).toEqual({ ok: true, resent: 1 })
})

it('lets nobody but the director write to many, and him only to his own people', async () => {
  const { director, manager } = await addPharmacy(backend)
  const other = await addPharmacy(backend)
  const message = { kind: 'broadcast', title: 'Salom', message: 'Salom', importance: 'normal', audience_type: 'all', audience_ids: [] }
  const refused = 'Bu amal uchun ruxsat yo‘q'
  for (const person of [manager, { client: await clientOf(backend) }]) expect(await send(person, message)).toBe(refused)
  for (const [audience_type, id] of [
    ['branches', other.branches[0]],
    ['users', other.employee.id],
    ['pharmacies', other.id],
  ])
    expect(await send(director, { ...message, audience_type, audience_ids: [id] })).toBe(refused)
  const { data } = await other.director.client.from('notification_broadcasts').select('id')
  expect(data).toEqual([])
  expect(await send(manager, { kind: 'test' })).toEqual({ ok: true })
})
