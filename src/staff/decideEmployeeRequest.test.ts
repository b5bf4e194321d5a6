import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { NO_CONNECTION } from '#/core/backend/errors'
import { addDays } from '#/core/days'
import { tashkentDate } from '#/core/tashkent'
import { type Application, startApplication } from '../../tests/application.ts'
import { keepSale } from '../../tests/keepSale.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(() => application.close())

const stored = async (id: string) => {
  const { rows } = await application.backend.database.owner.query<{ status: string; loans: number; notices: string[] | null }>(
    `select status, (select count(*)::int from employee_loans where user_id = r.user_id and miqdor = r.amount) as loans,
       (select array_agg(message) from notifications where user_id = r.user_id and type = 'request' and message like '"' || r.title || '"%') as notices
     from requests r where id = $1`,
    [id],
  )
  return rows[0]
}

/** Each of another sum, by which its loan is known. */
async function ask(miqdor: number) {
  const { client, id: user_id } = application.pharmacy.employee
  const request = { id: crypto.randomUUID(), user_id, turi: 'pul', sarlavha: `Pul ${miqdor}`, miqdor, status: 'pending' }
  const days = { sana_boshlanish: '2026-12-01', sana_tugash: '2026-12-02' }
  await client
    .from('sorovlar')
    .insert({ ...request, ...days })
    .throwOnError()
  return request.id
}

async function decide(id: string, status: 'approved' | 'rejected', reason?: string, till?: string) {
  const { decideEmployeeRequest } = await import('./decideEmployeeRequest')
  return decideEmployeeRequest({ id, status, reason, reviewerId: application.pharmacy.director.id, till })
}
const refusal = "So'rov allaqachon ko'rib chiqilgan"

test('money approved by two people, one after the other and at once, is lent once', async () => {
  const id = await ask(1_500_000)
  const { client, id: manager } = application.pharmacy.manager
  await client.from('requests').update({ status: 'approved', decided_by: manager }).eq('id', id).throwOnError()
  expect(await decide(id, 'approved')).toEqual({ ok: false, error: refusal })
  expect(await stored(id)).toMatchObject({ loans: 1, notices: [expect.stringContaining(' Menejer ')] })

  const other = await ask(1_600_000)
  await Promise.all([decide(other, 'approved'), decide(other, 'approved')])
  const told = /^"Pul 1600000" \(01\.12 – 02\.12\) so'rovingiz Direktor .+ tomonidan tasdiqlandi\. 1\s600\s000\sso'm berildi\.$/
  expect(await stored(other)).toMatchObject({ loans: 1, notices: [expect.stringMatching(told)] })
})

test.each([
  ['one answer', 1, { ok: true, status: 'approved' }],
  ['all answers', 9, { ok: false, error: NO_CONNECTION }],
])('an approval stands although the network loses %s, and another try says so', async (_, lost, told) => {
  const id = await ask(2_100_000 + lost)
  const real = globalThis.fetch
  let calls = 0
  const network = vi.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    const answer = await real(...request)
    calls += 1
    if (calls > lost) return answer
    throw new TypeError('fetch failed')
  })
  expect(await decide(id, 'approved')).toEqual(told)
  network.mockRestore()
  expect(await decide(id, 'approved')).toEqual({ ok: true, status: 'approved' })
  expect(await decide(id, 'rejected')).toEqual({ ok: false, error: refusal })
  expect(await stored(id)).toMatchObject({ loans: 1, notices: [expect.any(String)] })
})

test('money that cannot be lent leaves the request waiting, and nobody is told', async () => {
  const { owner } = application.backend.database
  const id = await ask(3_100_000)
  await owner.query('update requests set branch_id = null where id = $1', [id])
  expect(await decide(id, 'approved')).toEqual({ ok: false, error: 'Filial topilmadi' })
  expect(await stored(id)).toMatchObject({ status: 'pending', loans: 0, notices: null })

  expect(await decide(id, 'rejected', ' Kassa bo‘sh ')).toMatchObject({ ok: true })
  const notices = [expect.stringMatching(/ tomonidan rad etildi\. Sabab: Kassa bo‘sh$/)]
  expect(await stored(id)).toMatchObject({ notices })
})

test('a sale that waits on the phone closes its shift before the till lends', async () => {
  const { director, branches } = application.pharmacy
  const id = await ask(4_100_000)
  const today = tashkentDate(Date.now())
  await keepSale({ branch_id: branches[0], user_id: director.id, sana: today })
  expect(await decide(id, 'approved', undefined, branches[0])).toMatchObject({ ok: true })
  const { rows } = await application.backend.database.owner.query('select smena_sana::text as day from employee_loans where id = $1', [id])
  expect(rows).toEqual([{ day: addDays(today, 1) }])
})
