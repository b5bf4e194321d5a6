import { randomUUID } from 'node:crypto'
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTemporaryServerData } from './serverData.ts'
import type { Person } from './testDatabase.ts'
import { day, type LedgerBranch, noon, openPharmacy } from './testPharmacy.ts'
import { openTestServer } from './testServer.ts'

// What people do at the same moment. The embedded database has one connection and lets them wait, so they meet on a server.

let server: Awaited<ReturnType<typeof openTestServer>> | undefined
let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  server = await openTestServer().catch((error) => {
    console.warn(`No server could be started, so the embedded database is asked: ${error}`)
    return undefined
  })
  const files = mkdtempSync(join(tmpdir(), 'volmira-'))
  test = await openPharmacy(server && (await openTemporaryServerData(server.address, { files })))
  branch = await test.newBranch()
}, 60_000)
afterAll(async () => {
  await test.close()
  await server?.close()
})

const rounds = Array.from({ length: 12 }, (_, round) => round)
const client = { client_name: 'Vali', phone: '+998 90 123 45 67', amount: 100_000, due_date: '2026-03-10' }
const lend = () =>
  branch.save(branch.manager, 'client_debts', { ...client, employee_id: branch.manager.id, created_by_employee_id: branch.manager.id })

it('a payment that meets the deletion of an older one is not forgotten', async () => {
  const debt = await lend()
  const pay = (amount: number) =>
    test.ask(branch.manager, `select apply_client_payment($1, 'p:998901234567', $2, 'bank', null)`, [branch.id, amount], noon)
  await pay(1000)
  for (const round of rounds) {
    const [older] = await test.stored<{ id: string }>('select id from client_debt_payments where debt_id = $1', [debt])
    await Promise.all([test.ask(test.director, 'select delete_client_debt_payment($1)', [older?.id], noon), pay(1001 + round)])
    const paid = await test.stored('select paid_amount::int as paid from client_debts where id = $1', [debt])
    expect(paid).toEqual([{ paid: 1001 + round }])
  }
})

it('a client is reminded once, whoever asks for it', async () => {
  const debt = await lend()
  await Promise.all(rounds.map(() => test.ask(test.director, 'select remind_my_clients()', [], noon)))
  const sent = `select count(*)::int as count from notification_outbox where related_id = $1 and template_key = 'client_debt_reminder_due'`
  expect(await test.stored(sent, [debt])).toEqual([{ count: 1 }])
})

it('who changes the branch leaves its chat, while others come and go', async () => {
  const other = await test.newBranch()
  const people = await Promise.all(rounds.map(() => test.pharmacy.hire('xodim', branch.id)))
  const move = (id: string, to: string) =>
    test.database.as({ role: 'service_role', sub: test.director.id }, (tx) =>
      tx.query('update profiles set branch_id = $2 where user_id = $1', [id, to]),
    )
  for (const to of [other.id, branch.id, other.id]) await Promise.all(people.map(({ id }) => move(id, to)))
  const seats = await test.stored(
    `select from chat_members m join chats c on c.id = m.chat_id join profiles p using (user_id) where c.type = 'branch' and c.branch_id <> p.branch_id and p.role <> 'direktor'`,
  )
  expect(seats).toHaveLength(0)
})

it('everybody gets one contract, however often they are sent again', async () => {
  const person = await test.pharmacy.hire('xodim', branch.id)
  await test.stored('delete from employment_contracts')
  await Promise.all([1, 2].map(() => test.ask(test.director, 'select resend_contracts(), pg_sleep(0.1)')))
  expect(await test.stored('select from employment_contracts where employee_user_id = $1', [person.id])).toHaveLength(1)
})

/** Sets the stage in a new branch. Answers what each of two people does, and the statement that reads what came of it. */
type Clash = (branch: LedgerBranch) => Promise<{ act: (person: Person) => Promise<unknown>; read: string; of: string }>

const call = (person: Person, sql: string, values: unknown[]) => test.ask(person, `select ${sql}`, values, noon)
const startCampaign = (branch: LedgerBranch) =>
  branch.save(branch.manager, 'motivation_campaigns', {
    ...{ medicine_name: 'Aspirin', total_quantity: 3, bonus_per_unit: 5000, start_date: day, end_date: '2026-03-20' },
  })

const clashes: [string, right: number, Clash][] = [
  [
    'a day that is handed over',
    500,
    async ({ id, saveSale }) => {
      await saveSale({ uyga_pul: 500 }, '2026-03-09')
      const sign = () => `data:image/png;base64,${randomUUID()}`
      return {
        act: (person) => call(person, `inkassatsiya_topshir($1, 'uyga_pul', '{2026-03-09}', $2, null)`, [id, sign()]),
        read: `select sum(amount) as n from cash_ledger where branch_id = $1 and category = 'collection_out'`,
        of: id,
      }
    },
  ],
  [
    'a mistyped sale that one corrects while the other hands it over',
    500,
    async ({ id, saveSale }) => {
      const sale = await saveSale({ uyga_pul: 5000 }, '2026-03-09')
      return {
        act: (person) =>
          person === test.director
            ? test.ask(person, 'update sales set uyga_pul = 500 where id = $1', [sale], noon)
            : call(person, `inkassatsiya_topshir($1, 'uyga_pul', '{2026-03-09}', 'data:image/png;base64,AA==', null)`, [id]),
        read: 'select amount as n from cash_collections where branch_id = $1',
        of: id,
      }
    },
  ],
  [
    'a unit that is sold',
    1,
    async (branch) => {
      const campaign = await startCampaign(branch)
      const sellers = [await test.pharmacy.hire('xodim', branch.id), await test.pharmacy.hire('xodim', branch.id)]
      return {
        act: () => call(sellers.pop() as Person, 'record_motivation_sale_by_serial($1, 1)', [campaign]),
        read: 'select count(*) as n from motivation_sales where campaign_id = $1',
        of: campaign,
      }
    },
  ],
  [
    'a bonus that is paid',
    5000,
    async (branch) => {
      const campaign = await startCampaign(branch)
      const seller = await test.pharmacy.hire('xodim', branch.id)
      await call(seller, 'record_motivation_sale_by_serial($1, 1)', [campaign])
      return {
        act: (person) => call(person, 'pay_motivation_bonus($1, $2, 5000, $3, null, $4)', [seller.id, branch.id, campaign, randomUUID()]),
        read: 'select sum(amount) as n from motivation_payouts where campaign_id = $1',
        of: campaign,
      }
    },
  ],
  [
    'a reserve that is sent away',
    700_000,
    async ({ id }) => {
      const other = await test.newBranch()
      const send = async (person: Person) => {
        const [sent] = await test.ask<{ id: string }>(
          person,
          `select transfer_branch_asset($1, $2, 700000, null, null) ->> 'group_id' as id`,
          [id, other.id],
          noon,
        )
        await call(test.director, 'approve_branch_transfer($1, null)', [sent?.id])
      }
      return {
        act: send,
        read: `select sum(amount) as n from branch_asset_logs where branch_id = $1 and transfer_status = 'approved'`,
        of: id,
      }
    },
  ],
  [
    'a debt that a client pays',
    1000,
    async ({ id, manager, save }) => {
      const people = { employee_id: manager.id, created_by_employee_id: manager.id }
      const debt = await save(manager, 'client_debts', {
        client_name: 'Vali',
        phone: '+998 90 123 45 67',
        amount: 1000,
        due_date: day,
        ...people,
      })
      return {
        act: (person) => call(person, `apply_client_payment($1, 'p:998901234567', 1000, 'naxt', null)`, [id]),
        read: 'select sum(amount) as n from client_debt_payments where debt_id = $1',
        of: debt,
      }
    },
  ],
]

it.each(clashes)(
  'two people at the same moment count once: %s',
  async (_, right, clash) => {
    for (let round = 0; round < 8; round++) {
      const branch = await test.newBranch()
      const { act, read, of } = await clash(branch)
      await Promise.allSettled([act(test.director), act(branch.manager)])
      expect(Number((await test.stored<{ n: string }>(read, [of]))[0]?.n)).toBe(right)
    }
  },
  60_000,
)

it('nobody waits for a colleague who marks his notices as read', async () => {
  if (!server) return
  await test.database.as({ role: 'authenticated', sub: test.director.id }, async (tx) => {
    await tx.query('update notifications set is_read = true')
    await lend()
  })
})

it('goes on after a connection to the server is lost in the middle of a transaction', async () => {
  if (!server) return
  const lost = test.database.owner.transaction((tx) => tx.query('select pg_terminate_backend(pg_backend_pid())'))
  await expect(lost).rejects.toThrow('terminat')
  expect(await test.stored('select 1 as answer')).toEqual([{ answer: 1 }])
})
