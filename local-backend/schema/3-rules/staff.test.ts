import { afterAll, beforeAll, expect, it } from 'vitest'
import { day, openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

it('keeps login and status of a person in line', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const branch = await newBranch()
  const employee = await hire('xodim', branch, { username: 'eski' })
  await hire('menejer', branch, { username: 'dilnoza' })
  const rename = (login: string) => test.tryTo(employee, 'update profiles set username = $1 where user_id = auth.uid()', [login])
  expect(await rename('dilnoza')).toMatch(/^23505/)
  expect(await test.tryTo(employee, 'update profiles set username = null where user_id = auth.uid()')).toMatch(/^23514/)
  expect(await rename('yangi')).toBe('ok')
  expect(await test.ask(director, 'select action, old_value, new_value from security_audit_log')).toEqual([
    { action: 'email_change', old_value: 'eski', new_value: 'yangi' },
  ])
  const free = await test.ask(employee, `select is_username_available('eski') as old, is_username_available('YANGI') as new`)
  expect(free).toEqual([{ old: true, new: false }])

  const change = async (sql: string) => {
    const returned = 'returning employee_status, archived_at is not null as archived, archive_reason'
    return (await test.stored(`update profiles set ${sql} where user_id = $1 ${returned}`, [employee.id]))[0]
  }
  const archived = { employee_status: 'archived', archived: true, archive_reason: 'ketdi' }
  expect(await change(`archived_at = now(), archive_reason = 'ketdi'`)).toEqual(archived)
  expect(await change(`archived_at = null`)).toEqual({ employee_status: 'active', archived: false, archive_reason: null })
  expect(await change(`employee_status = 'archived', archive_reason = 'ketdi'`)).toEqual(archived)
  expect(await change(`employee_status = 'frozen'`)).toEqual({ employee_status: 'frozen', archived: false, archive_reason: null })
})

it("takes a person's picture from himself and from his director", async () => {
  const { id, manager } = await test.newBranch()
  const employee = await test.pharmacy.hire('xodim', id)
  const stranger = await test.newPharmacy()
  const store = (person: typeof employee) => test.storeFile(person, 'avatars', `${employee.id}/${person.id}.jpg`)
  for (const person of [manager, stranger.director]) expect(await store(person)).toMatch(/^42501/)
  for (const person of [employee, test.director]) expect(await store(person)).toBe('ok')
})

it("shows a contract to its employee, and the company's stamp to everybody", async () => {
  const { manager, id } = await test.newBranch()
  const employee = await test.pharmacy.hire('xodim', id)
  const stranger = await test.newPharmacy()
  const [contract, stamp] = [`${employee.id}/1.pdf`, 'muhr/1.png']
  await test.ask(test.director, `insert into app_settings (key, value) values ('company_stamp', $1)`, [JSON.stringify({ path: stamp })])
  expect(await test.storeFile(employee, 'contracts', contract)).toMatch(/^42501/)
  for (const path of [contract, stamp, 'muhr/eski.png']) expect(await test.storeFile(test.director, 'contracts', path)).toBe('ok')

  const readers: [typeof employee, string[]][] = [
    [test.director, [contract, 'muhr/1.png', 'muhr/eski.png']],
    [employee, [contract, stamp]],
    [manager, [stamp]],
    [stranger.director, []],
  ]
  for (const [person, paths] of readers) {
    const found = await test.ask<{ path: string }>(person, `select path from storage.objects where bucket = 'contracts'`)
    expect(found.map(({ path }) => path).sort()).toEqual(paths.sort())
  }
})

it('counts what a person has recorded, for his director alone', async () => {
  const { manager, save, saveSale } = await test.newBranch()
  await saveSale({ naxt: 500 })
  await save(manager, 'expenses', { sana: day, miqdor: 5, created_by: manager.id })
  const count = 'select user_history_counts($1) as counts'
  const [answer] = await test.ask<{ counts: Record<string, number> }>(test.director, count, [manager.id])
  expect(Object.entries(answer?.counts ?? {}).filter(([, records]) => records > 0)).toEqual([
    ['sales', 1],
    ['expenses', 1],
  ])
  for (const person of [manager, (await test.newPharmacy()).director])
    expect(await test.tryTo(person, count, [manager.id])).toMatch(/^42501/)
})
