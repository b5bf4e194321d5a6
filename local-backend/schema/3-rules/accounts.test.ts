import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { day, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>
let branch: Awaited<ReturnType<typeof test.newBranch>>

beforeAll(async () => {
  test = await openPharmacy()
})
beforeEach(async () => {
  branch = await test.newBranch()
})
afterAll(() => test.close())

const noRight = '42501 Bu amal uchun ruxsat yo‘q'

it('lets a director delete a record once and with a reason', async () => {
  const sale = await branch.saveSale({ naxt: 500 })
  const stranger = await test.newPharmacy()
  const steps: [Person, string, string, string, string][] = [
    [branch.manager, 'sales', sale, 'xato kiritilgan', noRight],
    [test.director, 'profiles', sale, 'xato kiritilgan', noRight],
    [test.director, 'sales', sale, '  xato  ', "P0001 Sabab kamida 5 belgi bo'lishi kerak"],
    [test.director, 'sales', randomUUID(), 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
    [stranger.director, 'sales', sale, 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
    [test.director, 'sales', sale, ' xato kiritilgan ', 'ok'],
    [test.director, 'sales', sale, 'xato kiritilgan', 'P0001 Yozuv topilmadi'],
  ]
  for (const [person, table, id, reason, outcome] of steps) {
    expect(await test.tryTo(person, 'select audit_soft_delete($1, $2, $3)', [table, id, reason])).toBe(outcome)
  }
  const log = await test.ask(
    test.director,
    `select user_id, reason, old_data ->> 'is_deleted' as was_deleted from audit_log where record_id = $1 and action <> 'INSERT'`,
    [sale],
  )
  expect(log).toEqual([{ user_id: test.director.id, reason: 'xato kiritilgan', was_deleted: 'false' }])
})

it('signs papers with the name of the director who makes them, and others with that of who has been it longest', async () => {
  const { newBranch, hire, director } = await test.newPharmacy()
  const manager = await hire('menejer', await newBranch())
  const colleague = await hire('direktor', null, { ism: 'Botir Aliyev' })
  const read = `select director_name(f) as name from pharmacies f join profiles p on p.pharmacy_id = f.id where user_id = auth.uid()`
  const nameFor = async ({ id }: Person) => (await test.ask({ id, claims: { role: 'service_role', sub: id } }, read))[0]?.name
  const names = () => Promise.all([director, colleague, manager].map(nameFor))
  await test.stored(`update profiles set ism = 'Malika Rahimova' where user_id = $1`, [director.id])
  expect(await names()).toEqual(['Malika Rahimova', 'Botir Aliyev', 'Malika Rahimova'])
  await test.stored('update profiles set archived_at = now() where user_id = $1', [director.id])
  expect((await names()).slice(1)).toEqual(['Botir Aliyev', 'Botir Aliyev'])
})

it('notes each deed of a manager once, for the director', async () => {
  const other = await test.newBranch()
  await branch.saveSale({ naxt: 500 })
  await branch.save(branch.manager, 'expenses', { miqdor: 100, turi: 'Transport', sana: day, created_by: branch.manager.id })
  await test.ask(branch.manager, `select asset_action($1, 'deposit', 700, null)`, [branch.id])
  await test.ask(branch.manager, 'select transfer_branch_asset($1, $2, 200, null, null)', [branch.id, other.id])
  const deeds = 'select table_name from audit_log where user_id = $1 order by created_at'
  const tables = (await test.ask<{ table_name: string }>(test.director, deeds, [branch.manager.id])).map(({ table_name }) => table_name)
  expect(tables.sort()).toEqual(['branch_asset_logs', 'expenses', 'sales', 'transfers'])
})

it('edits the columns that a table allows, and keeps what was there', async () => {
  const own = { pharmacy_id: test.pharmacy.id }
  const supplier = await test.insert('suppliers', { ...own, nom: 'Asklepiy' })
  const arrival = { ...own, supplier_id: supplier, branch_id: branch.id, miqdor: 50, sana: day, tur: 'qarz', sabab: 'avans' }
  const record = await test.insert('supplier_transactions', arrival)
  const edit = (changes: object) =>
    test.tryTo(test.director, `select audit_edit('supplier_transactions', $1, $2, 'noto''g''ri summa')`, [record, JSON.stringify(changes)])

  for (const refusedChange of [{ tur: 'tolov' }, { miqdor: 70, is_deleted: true }, {}]) expect(await edit(refusedChange)).toBe(noRight)
  expect(await edit({ miqdor: 70, sabab: null })).toBe('ok')
  expect(
    await test.stored('select miqdor, sabab, last_edited_by, last_edit_reason from supplier_transactions where id = $1', [record]),
  ).toEqual([{ miqdor: '70', sabab: null, last_edited_by: test.director.id, last_edit_reason: "noto'g'ri summa" }])
  expect(await test.ask(test.director, 'select action, details from audit_log where record_id = $1', [record])).toEqual([
    { action: 'EDIT_REASON', details: { old_values: { miqdor: 50, sabab: 'avans' }, new_values: { miqdor: 70, sabab: null } } },
  ])
})

it.each([
  ['a note beside a corrected sum', { sum: 10 }, { sum: 10, note: 'x' }, { sum: 1, note: 'x' }],
  ['a sum that a colleague has corrected', { sum: 10 }, { sum: 20, note: null }, 'refused'],
  ['the same correction, sent again', { sum: 10.0, note: null }, { sum: 1, note: 'x' }, { sum: 1, note: 'x' }],
  ['from an application that tells nothing', null, { sum: 20, note: null }, { sum: 20, note: null }],
  ['a sum that belongs to a corrected one', { sum: 10, note: null }, { sum: 10, note: 'x' }, 'refused', true],
])('a record with the sum 1 is corrected: %s', async (_, seen, wanted, outcome, together = false) => {
  const merged = test.stored('select app.merge_changes($1, $2, $3, $4) as row', [{ sum: 1, note: null }, seen, wanted, together])
  if (outcome === 'refused') await expect(merged).rejects.toThrow("Yozuv hozirgina o'zgartirilgan")
  else expect(await merged).toEqual([{ row: outcome }])
})

it('takes the logo from the director of the pharmacy alone', async () => {
  const stranger = await test.newPharmacy()
  const path = `${test.pharmacy.id}/logo_1.png`
  for (const person of [branch.manager, stranger.director]) expect(await test.storeFile(person, 'pharmacy-logos', path)).toMatch(/^42501/)
  expect(await test.storeFile(test.director, 'pharmacy-logos', path)).toBe('ok')
})
