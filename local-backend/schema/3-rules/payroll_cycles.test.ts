import { expect, it } from 'vitest'
import { branch, cycles, employee, hireOn, mark, pay, setProfile, short, startPayroll, test } from '../../testPayroll.ts'
import { noon } from '../../testPharmacy.ts'

startPayroll()

it('counts thirty days from the hire day on, and months without one', async () => {
  await test.stored(`update profiles set created_at = '2026-01-20' where user_id = $1`, [employee.id])
  await test.stored('delete from salary_cycles where user_id = $1', [employee.id])
  expect(short(await cycles())).toEqual(['1 2026-01-01 2026-01-31 0', '2 2026-02-01 2026-02-28 0', '3 2026-03-01 2026-03-31 0'])
  await setProfile('baza_maosh', 3000)
  await hireOn('2026-01-30')
  const first = await cycles()
  expect(short(first)).toEqual(['1 2026-01-30 2026-02-28 3000', '2 2026-03-01 2026-03-30 3000'])

  // The account form sends both every time. A raise counts from the running cycle on, also when the hire day changes later.
  await setProfile('hired_at', '2026-01-30T09:00:00+05:00')
  await setProfile('baza_maosh', 4000)
  expect((await cycles()).map(({ id }) => id)).toEqual(first.map(({ id }) => id))
  await hireOn('2026-01-29')
  expect(short(await cycles('2026-03-30T12:00:00+05:00'))).toEqual([
    '1 2026-01-29 2026-02-27 3000',
    '2 2026-02-28 2026-03-29 4000',
    '3 2026-03-30 2026-04-28 4000',
  ])
  const later = '2026-05-29T12:00:00+05:00'
  await setProfile('baza_maosh', 5000, later)
  expect(short(await cycles(later)).slice(-2)).toEqual(['4 2026-04-29 2026-05-28 4000', '5 2026-05-29 2026-06-27 5000'])
  await expect(hireOn('2026-03-11')).rejects.toThrow("Kelgan kun kelajakda bo'lishi mumkin emas")
  await expect(hireOn('0206-03-01')).rejects.toThrow('Kelgan kun yilini tekshiring')

  // Who is to come in two months stands on the board all the same.
  await setProfile('hired_at', '2026-05-10T09:00:00+05:00')
  expect(short(await cycles())).toEqual(['1 2026-05-10 2026-06-08 5000'])
})

it('takes payments and marks along to the cycles of another hire day, also a payment that is just being made', async () => {
  await hireOn('2026-01-01')
  const [first, second, third] = await cycles()
  if (!first || !second || !third) throw new Error('cycles are missing')
  await mark([first.id])
  await pay(50, 0, { cycle_id: second.id }) // after its end
  await pay(100, 0, { cycle_id: third.id, paid_days: ['2026-03-04', '2026-03-03'] })
  await hireOn('2026-01-05')
  await pay(200, 0, { cycle_id: third.id })
  expect((await cycles()).map(({ start, marked_paid, note, gross, paid_days }) => [start, marked_paid, note, gross, paid_days])).toEqual([
    ['2026-01-05', true, 'naqd', 0, []],
    ['2026-02-04', false, null, 50, []],
    ['2026-03-06', false, null, 300, ['2026-03-03', '2026-03-04']],
  ])
  await expect(mark([second.id])).rejects.toThrow('Yozuv topilmadi')
  await mark(
    (await cycles()).map(({ id }) => id),
    false,
  )
  expect((await cycles()).filter((cycle) => cycle.marked_paid || cycle.marked_by_name)).toEqual([])
})

it('leaves ended cycles their salary when the hire day is corrected after a raise', async () => {
  await setProfile('baza_maosh', 3000, '2025-11-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-11-01T09:00:00+05:00', '2025-11-01T09:00:00+05:00')
  await setProfile('baza_maosh', 4000) // in the fifth cycle
  const salaries = async () => (await cycles()).map(({ base }) => base)
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 4000])
  await hireOn('2025-10-20') // some days earlier
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 4000])
  await hireOn('2025-07-20') // whole cycles before the first one
  expect(await salaries()).toEqual([3000, 3000, 3000, 3000, 3000, 3000, 3000, 4000])
})

it('lets a raise pass by a running cycle that is paid', async () => {
  await setProfile('baza_maosh', 3000)
  await hireOn('2026-02-20')
  const [running] = await cycles()
  const raise = async (salary: number) => {
    await setProfile('baza_maosh', salary)
    return (await cycles()).map(({ base }) => base)
  }
  await pay(1000, 0, { cycle_id: running?.id })
  expect(await raise(4000)).toEqual([4000])
  await pay(3000, 0, { cycle_id: running?.id })
  expect(await raise(5000)).toEqual([4000])
  await hireOn('2026-02-19')
  expect((await cycles()).map(({ base, gross }) => [base, gross])).toEqual([[4000, 4000]])
})

it('owes nothing for the cycles between leaving and coming back', async () => {
  await setProfile('baza_maosh', 3000, '2025-09-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-09-01T09:00:00+05:00', '2025-09-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2025-10-10T18:00:00+05:00')
  await setProfile('employee_status', 'active', '2026-01-05T09:00:00+05:00')
  expect(short(await cycles())).toEqual([
    '1 2025-09-01 2025-09-30 3000',
    '2 2025-10-01 2025-10-30 3000',
    '3 2025-10-31 2025-11-29 0',
    '4 2025-11-30 2025-12-29 0',
    '5 2025-12-30 2026-01-28 3000',
    '6 2026-01-29 2026-02-27 3000',
    '7 2026-02-28 2026-03-29 3000',
  ])
  await hireOn('2025-09-21')
  expect((await cycles()).map(({ base }) => base)).toEqual([3000, 0, 0, 3000, 3000, 3000])
})

it('owes who was restored weeks after his return what he has earned since, and nothing for his time away', async () => {
  await setProfile('baza_maosh', 3000, '2025-09-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-09-01T09:00:00+05:00', '2025-09-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2025-09-30T18:00:00+05:00')
  await hireOn('2026-01-05')
  await setProfile('employee_status', 'active')
  expect(short(await cycles())).toEqual([
    '1 2025-09-01 2025-09-30 3000',
    '1 2026-01-05 2026-02-03 3000',
    '2 2026-02-04 2026-03-05 3000',
    '3 2026-03-06 2026-04-04 3000',
  ])
})

const fromArchive = `select restore_entity('employee', id, $2) from profiles where user_id = $1`
const fromProfile = `select set_employee_status($1, 'active', 'qaytdi', $2)`

it.each([
  ['on the day on which he left was never away', fromArchive, '2025-10-10', ['2025-09-01', 3000, 3000, 3000, 3000, 3000, 3000, 3000]],
  ['on that day, by his profile', fromProfile, '2025-10-10', ['2025-09-01', 3000, 3000, 3000, 3000, 3000, 3000, 3000]],
  ['later begins anew on that day', fromArchive, '2026-01-05', ['2026-01-05', 3000, 1000, 3000, 3000, 3000]],
])('who comes back %s', async (_, restore, dayBack, expected) => {
  await setProfile('baza_maosh', 3000, '2025-09-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-09-01T09:00:00+05:00', '2025-09-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2025-10-10T18:00:00+05:00')
  await test.ask(test.director, restore, [employee.id, dayBack], noon)
  await test.ask(test.director, restore, [employee.id, '2026-03-09'], noon) // another director still sees him in the archive
  const [person] = await test.stored<{ hired: string }>('select hired_at::date::text as hired from profiles where user_id = $1', [
    employee.id,
  ])
  expect([person?.hired, ...(await cycles()).map(({ base }) => base)]).toEqual(expected)
})

it('owes what was earned between two times away, also when he was restored weeks after his return', async () => {
  await setProfile('baza_maosh', 3000, '2025-09-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-09-01T09:00:00+05:00', '2025-09-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2025-09-30T18:00:00+05:00')
  await test.ask(test.director, fromArchive, [employee.id, '2026-01-05'], noon)
  await setProfile('employee_status', 'archived', '2026-03-11T18:00:00+05:00')
  const later = '2026-03-20T12:00:00+05:00'
  await test.ask(test.director, fromArchive, [employee.id, '2026-03-20'], later)
  expect(short(await cycles(later))).toEqual([
    '1 2025-09-01 2025-09-30 3000',
    '1 2026-01-05 2026-02-03 3000',
    '2 2026-02-04 2026-03-05 3000',
    '3 2026-03-06 2026-03-11 600',
    '1 2026-03-20 2026-04-18 3000',
  ])
})

it.each(['blocked', 'disabled'])('goes on with the wages of who is %s', async (status) => {
  await setProfile('baza_maosh', 3000, '2026-01-01T09:00:00+05:00')
  await setProfile('hired_at', '2026-01-01T09:00:00+05:00', '2026-01-01T09:00:00+05:00')
  await setProfile('status', status, '2026-01-20T09:00:00+05:00')
  await setProfile('baza_maosh', 4000)
  expect((await cycles()).map(({ base }) => base)).toEqual([3000, 3000, 4000])
})

it('leaves what was paid in full before another hire day out of the wages after it', async () => {
  await setProfile('baza_maosh', 3000, '2026-01-01T09:00:00+05:00')
  await setProfile('hired_at', '2026-01-01T09:00:00+05:00', '2026-01-01T09:00:00+05:00')
  const [first] = await cycles()
  await pay(3000, 0, { cycle_id: first?.id })
  await hireOn('2026-03-05')
  const paid = async () => (await cycles()).map(({ start, gross }) => [start, gross])
  expect(await paid()).toEqual([
    ['2026-01-01', 3000],
    ['2026-03-05', 0],
  ])

  // an advance under a higher salary lies with it for a while
  await test.stored(`update salary_payments set created_at = created_at - interval '1 month' where user_id = $1`, [employee.id])
  await setProfile('baza_maosh', 5000)
  await pay(300, 0, { cycle_id: (await cycles()).at(-1)?.id, baza_maosh: 5000 })
  for (const day of ['2026-05-10', '2026-03-05']) await setProfile('hired_at', `${day}T09:00:00+05:00`)
  expect(await paid()).toEqual([
    ['2026-01-01', 3000],
    ['2026-03-05', 300],
  ])
  await hireOn('2026-01-02') // it was a slip of the pen
  expect(await paid()).toEqual([
    ['2026-01-02', 3000],
    ['2026-02-01', 0],
    ['2026-03-03', 300],
  ])
})

it.each([
  ['the first wages', '2026-01-08', 1, '2026-02-09', [3000]], // on the last day of his true first month
  ['two wages', '2025-12-04', 2, '2026-01-05', [3000, 3000, 0]],
])('does not owe %s once more that were paid under a hire day a month too early', async (_, typed, count, hired, expected) => {
  await setProfile('baza_maosh', 3000, `${hired}T09:00:00+05:00`)
  await setProfile('hired_at', `${typed}T09:00:00+05:00`, `${hired}T09:00:00+05:00`)
  for (const { id } of (await cycles()).slice(0, count)) await pay(3000, 0, { cycle_id: id })
  await hireOn(hired)
  expect((await cycles()).map(({ gross }) => gross)).toEqual(expected)

  // They stay there when he leaves and comes back.
  await setProfile('employee_status', 'archived')
  const later = '2026-03-20T12:00:00+05:00'
  await test.ask(test.director, fromArchive, [employee.id, '2026-03-20'], later)
  expect((await cycles(later)).map(({ gross }) => gross)).toEqual([...expected, 0])
})

it('owes the right salary again after a mistyped one, also when more than that was advanced', async () => {
  await setProfile('baza_maosh', 3000)
  await hireOn('2026-03-01')
  const [cycle] = await cycles()
  await pay(500, 0, { cycle_id: cycle?.id, payment_type: 'avans', baza_maosh: 3000 })
  for (const typed of [300, 3000]) await setProfile('baza_maosh', typed)
  expect((await cycles()).map(({ base, gross }) => [base, gross])).toEqual([[3000, 500]])
})

it.each([
  ['a raise, for none of them', false, [30_000, 30_000, 3000]],
  ['a slip of the pen, for those that are not paid', true, [30_000, 3000, 3000]],
])('asks whether another salary holds for ended periods: %s', async (_, corrects, expected) => {
  await setProfile('baza_maosh', 30_000, '2026-01-05T09:00:00+05:00')
  await setProfile('hired_at', '2026-01-05T09:00:00+05:00', '2026-01-05T09:00:00+05:00')
  await pay(30_000, 0, { cycle_id: (await cycles())[0]?.id })
  const save = `select admin_update_user(id, ism, role, branch_id, telefon, 3000, work_start_time, work_end_time, 0, '2026-01-05', null, $2)
    from profiles where user_id = $1`
  await test.ask(test.director, save, [employee.id, corrects], noon)
  expect((await cycles()).map(({ base }) => base)).toEqual(expected)
  await hireOn('2026-01-06') // the same after another hire day
  expect((await cycles()).map(({ base }) => base)).toEqual(expected)
})

it('owes all cycles since the hire day to whose salary is entered together with it', async () => {
  await test.stored(`update profiles set baza_maosh = 3000, hired_at = now() - interval '39 days' where user_id = $1`, [employee.id])
  expect((await cycles(new Date().toISOString())).map(({ base }) => base)).toEqual([3000, 3000])
})

it('leaves no cycle unpaid when all months were paid before the hire day was entered', async () => {
  const later = '2026-12-31T12:00:00+05:00'
  await test.stored(`update profiles set created_at = '2026-01-17' where user_id = $1`, [employee.id])
  await test.stored('delete from salary_cycles where user_id = $1', [employee.id])
  await setProfile('baza_maosh', 3000, '2026-01-17T12:00:00+05:00')
  const months = await cycles(later)
  for (const { id } of months) await pay(3000, 0, { cycle_id: id })
  await setProfile('hired_at', '2026-01-17T09:00:00+05:00', later)
  expect(months).toHaveLength(12)
  expect((await cycles(later)).map(({ gross }) => gross)).toEqual(Array(12).fill(3000))
})

it('owes and has paid the same again when a wrong hire day is corrected', async () => {
  await setProfile('baza_maosh', 3000, '2025-11-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-11-01T09:00:00+05:00', '2025-11-01T09:00:00+05:00')
  await setProfile('baza_maosh', 4000, '2026-01-10T09:00:00+05:00') // in the third cycle
  const [first, second, third] = await cycles()
  await mark([first?.id ?? ''])
  await pay(3000, 0, { cycle_id: second?.id })
  await pay(1000, 0, { cycle_id: third?.id })
  const shown = async () => (await cycles()).map(({ start, base, gross, marked_paid }) => [start, base, gross, marked_paid])
  const before = await shown()
  // one inside the marked cycle, one that leaves a single cycle, and two after another
  for (const wrong of [['2025-11-20'], ['2026-03-09'], ['2025-11-16', '2025-12-01']]) {
    for (const day of [...wrong, '2025-11-01']) await hireOn(day)
    expect(await shown()).toEqual(before)
  }

  // what is no longer said to be paid does not come back as paid
  await hireOn('2025-11-05')
  await mark([(await cycles())[0]?.id ?? ''], false)
  await hireOn('2025-11-01')
  expect((await cycles()).filter(({ marked_paid }) => marked_paid)).toEqual([])
})

it('begins anew for who left and was hired again, and keeps what he earned and was paid before', async () => {
  await setProfile('baza_maosh', 3000, '2026-01-01T09:00:00+05:00')
  await setProfile('hired_at', '2026-01-01T09:00:00+05:00', '2026-01-01T09:00:00+05:00')
  const [first, second] = await cycles()
  await pay(3000, 0, { cycle_id: first?.id })
  await pay(2000, 0, { cycle_id: second?.id })
  await setProfile('employee_status', 'archived', '2026-03-04T18:00:00+05:00')
  await setProfile('employee_status', 'active', '2026-03-09T09:00:00+05:00')
  await hireOn('2026-03-09')
  const rows = async () => (await cycles()).map(({ start, end, base, gross }) => [start, end, base, gross])
  const expected = [
    ['2026-01-01', '2026-01-30', 3000, 3000],
    ['2026-01-31', '2026-03-01', 3000, 2000],
    ['2026-03-02', '2026-03-04', 300, 0],
    ['2026-03-09', '2026-04-07', 3000, 0],
  ]
  expect(await rows()).toEqual(expected)
  await hireOn('2026-03-10')
  expect(await rows()).toEqual([...expected.slice(0, 3), ['2026-03-10', '2026-04-08', 3000, 0]])
  await hireOn('2026-01-02') // he was not hired anew
  expect((await rows()).map(([, , base, gross]) => [base, gross])).toEqual([
    [3000, 3000],
    [3000, 2000],
    [3000, 0],
  ])
})

it('gives who was hired anew both his times back when a wrong hire day is corrected', async () => {
  await setProfile('baza_maosh', 3000, '2025-11-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-11-01T09:00:00+05:00', '2025-11-01T09:00:00+05:00')
  await setProfile('employee_status', 'archived', '2026-01-04T18:00:00+05:00')
  await test.ask(test.director, fromArchive, [employee.id, '2026-01-06'], '2026-01-06T09:00:00+05:00')
  const [, second, , fourth] = await cycles()
  await pay(1000, 0, { cycle_id: second?.id })
  await pay(3000, 0, { cycle_id: fourth?.id })
  await mark([fourth?.id ?? ''])
  const shown = async () => (await cycles()).map(({ start, end, base, gross, marked_paid }) => [start, end, base, gross, marked_paid])
  const before = await shown()
  expect(before).toEqual([
    ['2025-11-01', '2025-11-30', 3000, 0, false],
    ['2025-12-01', '2025-12-30', 3000, 1000, false],
    ['2025-12-31', '2026-01-04', 500, 0, false],
    ['2026-01-06', '2026-02-04', 3000, 3000, true],
    ['2026-02-05', '2026-03-06', 3000, 0, false],
    ['2026-03-07', '2026-04-05', 3000, 0, false],
  ])
  // after the days for which he was paid, before he left, and both
  for (const wrong of [['2026-03-10'], ['2025-12-10'], ['2025-12-10', '2026-01-31']]) {
    for (const day of [...wrong, '2026-01-06']) await hireOn(day)
    expect(await shown()).toEqual(before)
  }
})

it('tells the days of a cycle that was paid long ago only when asked, and only to who may see them', async () => {
  await setProfile('baza_maosh', 3000, '2025-01-01T09:00:00+05:00')
  await setProfile('hired_at', '2025-01-01T09:00:00+05:00', '2025-01-01T09:00:00+05:00')
  for (const came of ['2025-01-02', '2025-02-03']) {
    await test.stored(
      `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
       select pharmacy_id, user_id, branch_id, $2::timestamptz, $2::timestamptz + interval '9 hours' from profiles where user_id = $1`,
      [employee.id, `${came}T09:00:00+05:00`],
    )
  }
  const [first] = await cycles()
  await mark([first?.id ?? ''])
  const shown = async (isBrief: boolean) =>
    (await cycles(undefined, isBrief)).slice(0, 2).map(({ worked_days, is_old }) => [worked_days, is_old])
  expect(await shown(true)).toEqual([
    [[], true],
    [['2025-02-03'], false],
  ])
  // older applications know no other answer
  expect(await shown(false)).toEqual([
    [['2025-01-02'], false],
    [['2025-02-03'], false],
  ])
  const days = (person = branch.manager) => test.ask(person, 'select worked_days from cycle_days($1)', [[first?.id]])
  expect(await days()).toEqual([{ worked_days: ['2025-01-02'] }])
  expect(await days((await test.newBranch()).manager)).toEqual([])
  expect(await days(employee)).toEqual([])
})
