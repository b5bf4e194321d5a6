import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { day, type LedgerBranch, noon, openPharmacy, type Values } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: LedgerBranch

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

describe('what an expense moves', () => {
  const cases: [string, Values, { cash?: string[]; reserve?: string[] }][] = [
    ['rent', { turi: 'Ijara' }, { cash: ['expense out 70 03-10 iyul'], reserve: ['expense 70 0 03-10 Xarajat (avto): Ijara'] }],
    ["an employee's bonus", { turi: 'Bonus' }, { cash: ['expense out 70 03-10'], reserve: ['expense 70 0 03-10 Xarajat (avto): Bonus'] }],
    [
      "a doctor's bonus",
      { turi: 'doktor_bonus' },
      { cash: ['doctor_bonus out 70 03-10 iyul'], reserve: ['expense 70 0 03-10 Xarajat (avto): doktor_bonus'] },
    ],
    ['a correction', { miqdor: -70 }, { cash: ['expense in 70 03-10 iyul'], reserve: ['expense 70 0 03-10 Xarajat (avto): Boshqa'] }],
    ["the director's money", { turi: 'Ijara', source: 'director' }, {}],
    ['a note of a loan', { turi: 'xodim qarzi: Ali' }, {}],
    ['another note of a loan', { turi: 'Qarz' }, { reserve: ['expense 70 0 03-10 Xarajat (avto): Qarz'] }],
  ]
  it.each(cases)('%s', async (_, row, { cash = [], reserve = [] }) => {
    await branch.save(test.director, 'expenses', { sana: day, miqdor: 70, sabab: 'iyul', ...row })
    expect(await branch.cash()).toEqual(cash)
    expect(await branch.reserve()).toEqual(reserve)
  })
})

it('leaves to the server what moves no money and enters closed days', async () => {
  const arrival = { sana: day, miqdor: 70, turi: 'supplier_expense' }
  await branch.saveSale({ naxt: 500 })
  await expect(branch.save(test.director, 'expenses', arrival)).rejects.toMatchObject({ code: '42501' })
  await test.insert('expenses', { pharmacy_id: test.pharmacy.id, branch_id: branch.id, ...arrival })
  expect(await test.stored('select sana::text from expenses where branch_id = $1', [branch.id])).toEqual([{ sana: day }])
  expect(await branch.cash()).toEqual([])
})

it("lets managers, but not employees, spend the director's money, and neither of them bring money in", async () => {
  const expense = { sana: day, miqdor: 5, source: 'director' }
  await branch.save(branch.manager, 'expenses', expense)
  await expect(branch.save(branch.manager, 'expenses', { sana: day, miqdor: -5 })).rejects.toMatchObject({ code: '42501' })
  const employee = await test.pharmacy.hire('xodim', branch.id)
  await expect(branch.save(employee, 'expenses', expense)).rejects.toMatchObject({ code: '42501' })
})

it('brings an expense back into the cash when it is deleted, by either road', async () => {
  await test.remove('expenses', await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 70, turi: 'Ijara' }))
  const own = { created_by: branch.manager.id, turi: 'Doctor Bonus' }
  const bonus = await branch.save(branch.manager, 'expenses', { ...own, sana: day, miqdor: 30 })
  await test.ask(branch.manager, 'delete from expenses where id = $1', [bonus], noon)
  expect(await branch.balances()).toMatchObject({ cash: 0 })
  expect(await branch.cash()).toEqual([])
  expect((await branch.reserve()).filter((row) => row.startsWith('adjust'))).toEqual([
    "adjust 70 0 03-10 Xarajat o'chirildi — qaytarildi",
    "adjust 30 0 03-10 Xarajat o'chirildi — qaytarildi",
  ])
})

it('follows an expense whose amount and day are corrected', async () => {
  const expense = await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 70, turi: 'Oylik' })
  await test.stored(`update expenses set miqdor = 90, sana = '2026-03-12' where id = $1`, [expense])
  expect(await branch.cash()).toEqual(['expense out 90 03-12'])
  expect(await branch.reserve()).toEqual(['expense 90 0 03-12 Xarajat (avto): Oylik'])
  expect(await branch.balances()).toMatchObject({ cash: -90 })
})

it('touches no money of another record with the same id', async () => {
  const sale = await branch.saveSale({ naxt: 500, uyga_pul: 100 })
  const own = { created_by: branch.manager.id, turi: 'Doctor Bonus' }
  await branch.save(branch.manager, 'expenses', { ...own, id: sale, sana: day, miqdor: 30 })
  await test.ask(branch.manager, 'delete from expenses where id = $1', [sale], noon)
  expect(await branch.cash()).toEqual(['sale_second_cash in 100 03-10'])
})

it("tells what colleagues earn and owe to managers alone, and the till's sums to all", async () => {
  const [madina, colleague] = [await test.pharmacy.hire('xodim', branch.id), await test.pharmacy.hire('xodim', branch.id)]
  const kinds = ['Xodim oyligi', 'Maosh', 'Bonus', 'Ijara']
  for (const turi of kinds) await branch.save(branch.manager, 'expenses', { sana: day, miqdor: 5, turi, sabab: turi })
  const loan = { user_id: madina.id, miqdor: 30, source: 'branch', funding_branch_id: branch.id }
  const loan_id = await branch.save(branch.manager, 'employee_loans', loan)
  await branch.save(branch.manager, 'employee_debt_payments', { loan_id, user_id: madina.id, amount: 10, note: 'Madina qaytardi' })
  await test.stored(`update profiles set ism = 'Madina' where user_id = $1`, [madina.id])

  const told = async (reader: typeof madina) => {
    // As the gateway asks for it: one column of the ledger is hidden.
    const entry = `jsonb_build_object('note', note, 'category', category, 'ref_id', ref_id)`
    const ledger = await test.ask<{ about: string }>(
      reader,
      `select about(jsonb_populate_record(null::cash_ledger, ${entry})) from cash_ledger where branch_id = $1 order by id`,
      [branch.id],
    )
    const expenses = await test.ask<{ sabab: string }>(reader, 'select sabab from expenses where branch_id = $1 order by created_at', [
      branch.id,
    ])
    return [ledger.map(({ about }) => about), expenses.map(({ sabab }) => sabab)]
  }
  expect(await told(branch.manager)).toEqual([[...kinds, 'Madina', 'Madina qaytardi'], kinds])
  expect(await told(colleague)).toEqual([[null, null, null, 'Ijara', null, null], ['Ijara']])
})
