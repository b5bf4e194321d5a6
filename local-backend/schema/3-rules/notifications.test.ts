import { afterAll, beforeAll, expect, it } from 'vitest'
import { noon, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it('takes notices to colleagues, but none that look like a daily report or go to another pharmacy', async () => {
  const { director, hire, newBranch } = await test.newPharmacy()
  const employee = await hire('xodim', await newBranch())
  const stranger = await test.newPharmacy()
  const write = (recipient: { id: string }, type = 'info') =>
    test.tryTo(employee, `insert into notifications (user_id, title, type) values ($1, 'Salom', $2)`, [recipient.id, type])
  expect(await write(director)).toBe('ok')
  const sent = `select data ->> 'sender' as sender, ism from notifications, profiles p where title = 'Salom' and p.user_id = $1`
  const [{ sender, ism } = {}] = await test.stored<{ sender: string; ism: string }>(sent, [employee.id])
  expect(sender, 'the reader finds out whose words these are').toBe(ism)
  for (const type of ['daily_report', 'Daily_Report']) expect(await write(director, type)).toMatch(/^42501 .*row-level security/)
  expect(await write(stranger.director)).toMatch(/^42501 .*row-level security/)
})

it('drops what an older phone tells after the server, and no wages that went half way', async () => {
  const { director, hire, newBranch } = await test.newPharmacy()
  const employee = await hire('xodim', await newBranch())
  const kinds = [
    ['leave_decision', '/leave'],
    ['loan', null],
    ['salary', '/salary'],
  ]
  const tell = `insert into notifications (user_id, type, title, link) values ($1, $2, 'Telefon', $3)`
  for (const kind of kinds) {
    await test.stored(`select app.notify($1, $2, 'Server', null, $3)`, [director.id, ...kind])
    await test.ask(employee, tell, [director.id, ...kind])
  }
  const told = await test.stored(`select type, title from notifications where user_id = $1 and title = 'Telefon'`, [director.id])
  expect(told).toEqual([{ type: 'salary', title: 'Telefon' }])
})

it('tells whoever can answer what waits for him, and the asker what was answered', async () => {
  const [here, there] = [await test.newBranch(), await test.newBranch()]
  const { manager } = here
  const told = async (title: string) => {
    const rows = await test.stored<{ user_id: string }>('select user_id from notifications where title = $1', [title])
    return rows.map(({ user_id }) => user_id).sort()
  }
  const send = async (answer: string) => {
    const sql = `select transfer_branch_asset($1, $2, 200, null, null) ->> 'group_id' as id`
    const [transfer] = await test.ask(manager, sql, [here.id, there.id])
    await test.ask(there.manager, `select ${answer}`, [transfer?.id])
  }
  await send('approve_branch_transfer($1, null)')
  expect(await told('Transfer tasdiq kutmoqda')).toEqual([test.director.id, there.manager.id].sort())
  expect(await told('Transfer tasdiqlandi ✅')).toEqual([manager.id])
  await send(`reject_branch_transfer($1, 'tovar kelmadi', null)`)
  expect(await told('Transfer rad etildi ❌')).toEqual([manager.id])

  await here.save(manager, 'expenses', { miqdor: 500, turi: 'Transport', sana: '2026-03-09', created_by: manager.id })
  await here.saveSale({ naxt: 100 }, '2026-03-09')
  const submit = `select kamomad_submit($1, '2026-03-09', 'fill', 100, 'filial', null, null) as id`
  const [shortage] = await test.ask(manager, submit, [here.id], noon)
  expect(await told('Kamomad tasdiq kutmoqda')).toEqual([test.director.id])
  await test.ask(test.director, 'select kamomad_decide($1, true)', [shortage?.id], noon)
  expect(await told('Kamomad tasdiqlandi ✅')).toEqual([manager.id])
})
