import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { anonymous } from '../../testDatabase.ts'
import { day, type LedgerBranch, noon, opening, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

describe('the reserve', () => {
  it('is set by hand', async () => {
    const steps: [string, number | null, string | null, number, string][] = [
      ['deposit', 500, null, opening + 500, 'deposit 500 500 03-10'],
      ['edit', 300, 'sanoq', 300, "adjust 1000200 -1000200 03-10 Qo'lda tahrirlash: sanoq"],
      ['edit', 800, null, 800, "adjust 500 500 03-10 Qo'lda tahrirlash"],
      ['delete', null, null, 0, 'adjust 800 -800 03-10'],
    ]
    for (const [action, amount, note, balance, row] of steps) {
      await test.ask(test.director, 'select asset_action($1, $2, $3, $4)', [branch.id, action, amount, note], noon)
      expect(await branch.balances()).toMatchObject({ reserve: balance })
      expect((await branch.reserve()).at(-1)).toBe(row)
    }
    // Begun anew while it runs, it first goes back to 0.
    for (const amount of [700, 900]) await test.ask(test.director, `select asset_action($1, 'init', $2, null)`, [branch.id, amount], noon)
    expect((await branch.reserve()).at(-1)).toBe('adjust 700 -700 03-10')
    expect(await branch.balances()).toMatchObject({ reserve: 900 })
  })

  it('takes deposits of its manager, and all else only of the director', async () => {
    const act = (person: typeof test.director, action: string, id = branch.id) =>
      test.tryTo(person, 'select asset_action($1, $2, 5, null)', [id, action])
    const other = await test.newBranch()
    const stranger = await test.newPharmacy()
    const frozen = await test.pharmacy.hire('menejer', branch.id, { employee_status: 'frozen' })
    expect(await act(branch.manager, 'deposit')).toBe('ok')
    for (const refused of [
      act(branch.manager, 'edit'),
      act(branch.manager, 'deposit', other.id),
      act(stranger.director, 'deposit'),
      act(frozen, 'deposit'),
    ]) {
      expect(await refused).toBe('42501 Bu amal uchun ruxsat yo‘q')
    }
  })

  it('stays at 0 until it is set up, whatever happens to records', async () => {
    const before = await branch.saveSale({ naxt: 500 })
    await test.ask(test.director, `select asset_action($1, 'delete', null, 'yopildi')`, [branch.id], noon)
    await test.remove('sales', before)
    await test.remove('sales', await branch.saveSale({ naxt: 500 }))
    expect(await branch.reserve()).toEqual(['adjust 999500 -999500 03-10 yopildi'])
    expect(await branch.balances()).toMatchObject({ reserve: 0 })
  })
})

it("replaces a month's expired goods", async () => {
  const month = `insert into expired_products (branch_id, year, month, amount, sana, note) values ($1, 2026, 3, $2, $3, 'sirop')
    on conflict (branch_id, year, month) do update set amount = excluded.amount, sana = excluded.sana`
  await test.ask(branch.manager, month, [branch.id, 90, day], noon)
  expect(await branch.reserve()).toEqual(['expired 90 -90 03-10 sirop'])
  await test.ask(branch.manager, month, [branch.id, 50, '2026-03-12'], noon)
  expect(await branch.reserve()).toEqual(['expired 50 -50 03-12 sirop'])
  expect(await branch.balances()).toMatchObject({ reserve: opening - 50 })
})

it('moves expired goods to the reserve of another branch', async () => {
  const goods = await branch.save(branch.manager, 'expired_products', { year: 2026, month: 3, amount: 90, sana: day })
  const other = await test.newBranch()
  await test.ask(test.director, 'update expired_products set branch_id = $2 where id = $1', [goods, other.id], noon)
  expect(await branch.reserve()).toEqual([])
  expect(await other.reserve()).toEqual(['expired 90 -90 03-10'])
  expect([await branch.balances(), await other.balances()]).toMatchObject([{ reserve: opening }, { reserve: opening - 90 }])
})

it("shows the branch's public page and takes messages by its code", async () => {
  const employee = await test.pharmacy.hire('xodim', branch.id)
  const frozen = await test.pharmacy.hire('xodim', branch.id, { employee_status: 'frozen' })
  const send = (publicId: string, more: Values = {}) => {
    const { kind = 'feedback', message = 'Rahmat', about = null, rating = 5, phone = null } = more
    const sql = 'select submit_customer_feedback($1, $2, $3, $4, $5, null, $6, null, null, null)'
    return test.tryTo(anonymous, sql, [publicId, kind, message, about, rating, phone])
  }
  const [info] = await test.stored<{ public_id: string }>('select public_id from branch_public_info where branch_id = $1', [branch.id])
  const [code, oldCode] = [info?.public_id ?? '', '0'.repeat(32)]

  const staff = await test.ask<{ lavozim: string }>(anonymous, 'select lavozim from list_branch_public_employees($1)', [code])
  expect(staff.map((row) => row.lavozim).sort()).toEqual(['menejer', 'xodim'])
  expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', [code])).toEqual([{ name: 'Shifo' }])
  expect(await test.ask(anonymous, 'select get_public_pharmacy_name($1) as name', [oldCode])).toEqual([{ name: null }])
  expect(await test.ask(anonymous, 'select * from get_branch_public_info($1)', [oldCode])).toEqual([])

  expect(await send(code, { about: employee.id, phone: '+998 90 123 45 67' })).toBe('ok')
  expect(await send(oldCode)).toBe('P0001 QR kod yaroqsiz')
  for (const wrong of [{ kind: 'spam' }, { rating: 6 }, { message: 'x'.repeat(2001) }, { phone: '90' }, { about: frozen.id }]) {
    expect(await send(code, wrong)).toMatch(/^P0001/)
  }
  expect(await test.ask(branch.manager, 'select kind, status, is_read from customer_submissions')).toEqual([
    { kind: 'feedback', status: 'new', is_read: false },
  ])
})

it("takes a branch's picture from the director of its pharmacy alone", async () => {
  const stranger = await test.newPharmacy()
  const path = `${branch.id}/cover.jpg`
  for (const person of [branch.manager, stranger.director]) expect(await test.storeFile(person, 'branch-images', path)).toMatch(/^42501/)
  expect(await test.storeFile(test.director, 'branch-images', path)).toBe('ok')
})
