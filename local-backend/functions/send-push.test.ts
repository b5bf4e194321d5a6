import { afterAll, beforeAll, expect, it } from 'vitest'
import { type RunningBackend, startBackend } from '../server.ts'
import { openEmptyData } from '../testDatabase.ts'
import { addPharmacy, clientOf } from '../testPeople.ts'

let backend: RunningBackend

beforeAll(async () => {
  backend = await startBackend({ store: await openEmptyData() })
})
afterAll(() => backend.close())

it("tells a branch's day once more, for its own director alone", async () => {
  const { director, manager, branches } = await addPharmacy(backend)
  const stranger = (await addPharmacy(backend)).director
  const [branch_id] = branches
  const sana = '2026-03-10'
  await director.client.from('sales').insert({ user_id: director.id, branch_id, sana, naxt: 5000 }).throwOnError()

  const resend = async (client: Awaited<ReturnType<typeof clientOf>>, request: object = {}) => {
    const { data, error } = await client.functions.invoke('send-push', { body: { kind: 'resend', branch_id, sana, ...request } })
    return error ? (await error.context.json()).error : data
  }
  const refused = 'Bu amal uchun ruxsat yo‘q'
  for (const client of [manager.client, stranger.client, await clientOf(backend)]) expect(await resend(client)).toBe(refused)
  expect(await resend(director.client, { branch_id: "' or true --" })).toBe(refused)
  expect(await resend(director.client, { sana: '2026-03-11' })).toBe('Bu kun uchun savdo topilmadi')
  expect(await resend(director.client, { kind: 'broadcast' })).toEqual(expect.any(String))
  expect(await resend(director.client)).toEqual({ ok: true })

  // One of each went out with the sale itself.
  const { rows } = await backend.database.owner.query(
    `select (select count(*)::int from notification_outbox) as pushes, (select count(*)::int from notifications where user_id = $1) as notices`,
    [director.id],
  )
  expect(rows).toEqual([{ pushes: 2, notices: 2 }])
})
