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

  const show = (address: string) => test.tryTo(employee, 'update profiles set avatar_url = $2 where user_id = $1', [employee.id, address])
  for (const drawing of ['data:image/svg+xml,<svg/>', 'Data:text/html,x', ' da\tta:image/svg+xml;base64,PHN2Zy8+']) {
    expect(await show(drawing)).toContain("Rasm noto'g'ri")
  }
  expect(await show(`https://x.uz/storage/v1/object/public/avatars/${employee.id}/1.jpg`)).toBe('ok')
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

it("changes a person's work for his director alone, and never leaves a pharmacy without one", async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const branch = await newBranch()
  const employee = await hire('xodim', branch)
  const edit = (person: typeof employee, target: typeof employee, role: string) =>
    test.tryTo(
      person,
      `select admin_update_user((select id from profiles where user_id = $1), 'Aziz', $2, $3, null, 300, '08:00', '17:00', 50, '2026-03-02')`,
      [target.id, role, branch],
    )
  for (const person of [employee, (await test.newPharmacy()).director]) {
    expect(await edit(person, employee, 'direktor')).not.toBe('ok')
  }
  expect(await edit(employee, employee, 'direktor')).toBe('42501 Bu amal uchun ruxsat yo‘q')
  expect(await edit(director, director, 'xodim')).toBe('P0001 Dorixonada kamida bitta direktor qolishi kerak')
  expect(await edit(director, employee, 'menejer')).toBe('ok')
  const [stored] = await test.stored(
    `select *, (select miqdor::int from employee_loans l where l.user_id = p.user_id) as debt from profiles p where user_id = $1`,
    [employee.id],
  )
  expect(stored).toMatchObject({ ism: 'Aziz', role: 'menejer', baza_maosh: '300', debt: 50, hired_at: new Date('2026-03-02T04:00:00Z') })

  const setStatus = (person: typeof employee, target: typeof employee, status: string) =>
    test.tryTo(person, 'select set_employee_status($1, $2, $3)', [target.id, status, 'sabab'])
  expect(await setStatus(director, director, 'frozen')).toMatch(/^42501/)
  expect(await setStatus(director, employee, 'archived')).toBe('ok')
  expect((await test.stored('select archived_by, status_reason from profiles where user_id = $1', [employee.id]))[0]).toEqual({
    archived_by: director.id,
    status_reason: 'sabab',
  })
})

it('removes nobody who owes something', async () => {
  const { id, manager, save } = await test.newBranch()
  const employee = await test.pharmacy.hire('xodim', id)
  const loan = await save(manager, 'employee_loans', { user_id: employee.id, miqdor: 100 })
  const remove = () => test.tryTo(test.director, 'select app.remove_person($1)', [employee.id])
  expect(await remove()).toMatch(/^P0001 Xodimning to'lanmagan qarzi bor/)
  await save(manager, 'employee_debt_payments', { loan_id: loan, user_id: employee.id, amount: 100 })
  await test.ask(
    employee,
    `insert into sorovlar (user_id, turi, sarlavha, miqdor, sana_boshlanish, sana_tugash) values (auth.uid(), 'pul', 'Avans', 5, now(), now())`,
  )
  expect(await remove()).toBe('ok')
  expect(await test.ask(manager, 'select from requests'), 'nobody lends him what he had asked for').toEqual([])
})

it('tells what people earn only to whom it concerns', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const branch = await newBranch()
  const [employee, manager] = [await hire('xodim', branch, { baza_maosh: 300 }), await hire('menejer', branch, { baza_maosh: 500 })]
  const other = await hire('menejer', await newBranch('Sergeli'), { baza_maosh: 700 })
  const known = async (person: typeof employee) =>
    (await test.ask<{ pay: number }>(person, 'select baza_maosh::int as pay from staff_pay() order by 1')).map(({ pay }) => pay)
  expect(await Promise.all([employee, manager, other, director].map(known))).toEqual([[300], [300, 500], [700], [0, 300, 500, 700]])
  for (const column of ['baza_maosh', 'initial_debt'])
    expect(await test.tryTo(director, `select from profiles where ${column} > 0`)).toMatch(/^42501/)
})

it('lets the first director decide a registration', async () => {
  const { director, newBranch, hire } = await test.newPharmacy()
  const applicant = await hire('xodim', await newBranch(), { status: 'pending' })
  const contracts = () => test.stored('select status from employment_contracts where employee_user_id = $1', [applicant.id])
  expect(await contracts()).toEqual([])
  expect(await test.tryTo(director, 'select approve_pending_user($1)', [applicant.id])).toBe('ok')
  expect(await test.tryTo(director, `select reject_pending_user($1, 'yo''q')`, [applicant.id])).toBe(
    "P0001 So'rov allaqachon ko'rib chiqilgan",
  )
  expect(await contracts()).toEqual([{ status: 'draft' }])
})
