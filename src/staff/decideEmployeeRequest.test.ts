import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'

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
async function ask(miqdor: number, branch?: null) {
  const { pharmacy, backend } = application
  const id = crypto.randomUUID()
  const request = { id, user_id: pharmacy.employee.id, turi: 'pul', sarlavha: `Pul ${miqdor}`, miqdor, status: 'pending' }
  const days = { sana_boshlanish: '2026-12-01', sana_tugash: '2026-12-02' }
  await pharmacy.employee.client
    .from('sorovlar')
    .insert({ ...request, ...days })
    .throwOnError()
  if (branch === null) await backend.database.owner.query('update requests set branch_id = null where id = $1', [id])
  const { employeeRequestsQuery } = await import('./employeeRequests')
  const read = async () => {
    const list = await (employeeRequestsQuery.queryFn as () => Promise<import('./employeeRequests').EmployeeRequest[]>)()
    const found = list.find((other) => other.id === id)
    if (!found) throw new Error('The request is not listed')
    return found
  }
  return { id, read, request: await read() }
}

const by = () => ({ reviewer: { id: application.pharmacy.director.id, profile: null }, employeeName: 'Ali' })

/** The backend stores what is written to the table, or refuses it, and the answer never arrives. */
function loseAnswers(table: string, method: string) {
  const real = globalThis.fetch
  return vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
    const answer = await real(input, init)
    if (String(input).includes(`/rest/v1/${table}`) && init?.method === method) throw new TypeError('fetch failed')
    return answer
  })
}

test('money approved by two people, one after the other and at once, is lent once', async () => {
  const { decideEmployeeRequest, ALREADY_DECIDED } = await import('./decideEmployeeRequest')
  const { id, request } = await ask(1_500_000)
  const { client, id: manager } = application.pharmacy.manager
  const faster = client.from('requests').update({ status: 'approved', decided_by: manager, decided_at: new Date().toISOString() })
  await faster.eq('id', id).throwOnError()
  expect(await decideEmployeeRequest({ request, decision: 'approved', ...by() })).toEqual({ ok: false, error: ALREADY_DECIDED })
  expect(await stored(id)).toMatchObject({ loans: 0, notices: null })

  const other = await ask(1_600_000)
  const approve = () => decideEmployeeRequest({ request: other.request, decision: 'approved', ...by() })
  const results = await Promise.all([approve(), approve()])
  expect(results.map(({ ok }) => ok)).toEqual([true, false])
  const told = /^"Pul 1600000" \(01\.12 – 02\.12\) so'rovingiz Direktor .+ tomonidan tasdiqlandi\. 1\s600\s000 so'm berildi\.$/
  expect(await stored(other.id)).toMatchObject({ loans: 1, notices: [expect.stringMatching(told)] })
})

test.each([
  ['requests', 'PATCH', 2_100_000],
  ['employee_loans', 'POST', 2_200_000],
])('an approval whose answer got lost (%s) is finished when the request can be read, and lends once', async (table, method, amount) => {
  const { decideEmployeeRequest, finishOwnDecisions } = await import('./decideEmployeeRequest')
  const { id, request } = await ask(amount)
  const network = loseAnswers(table, method)
  const result = await decideEmployeeRequest({ request, decision: 'approved', ...by() })
  network.mockRestore()
  expect(result).toMatchObject({ ok: false })
  expect(await stored(id)).toMatchObject({ status: 'approved', notices: null })

  const { director, manager } = application.pharmacy
  expect(await finishOwnDecisions(manager.id)).toEqual([])
  expect(await finishOwnDecisions(director.id)).toEqual([{ ok: true, status: 'approved' }])
  expect(await finishOwnDecisions(director.id)).toEqual([])
  expect(await stored(id)).toMatchObject({ loans: 1, notices: [expect.any(String)] })
})

test('money that cannot be lent leaves the request waiting, and nobody is told', async () => {
  const { decideEmployeeRequest } = await import('./decideEmployeeRequest')
  const homeless = await ask(3_100_000, null)
  const refused = { request: homeless.request, decision: 'approved', ...by() } as const
  expect(await decideEmployeeRequest(refused)).toEqual({ ok: false, error: 'Filial topilmadi' })
  expect(await stored(homeless.id)).toMatchObject({ status: 'pending', loans: 0 })

  const { id, request } = await ask(3_200_000)
  const { owner } = application.backend.database
  await owner.query('alter table employee_loans add constraint closed check (miqdor <> 3200000)')
  expect(await decideEmployeeRequest({ request, decision: 'approved', ...by() })).toMatchObject({ ok: false })
  await owner.query('alter table employee_loans drop constraint closed')
  expect(await stored(id)).toMatchObject({ status: 'pending', loans: 0, notices: null })

  expect(await decideEmployeeRequest({ request, decision: 'rejected', reason: ' Kassa bo‘sh ', ...by() })).toMatchObject({ ok: true })
  const notices = [expect.stringMatching(/ tomonidan rad etildi\. Sabab: Kassa bo‘sh$/)]
  expect(await stored(id)).toMatchObject({ notices })
})
