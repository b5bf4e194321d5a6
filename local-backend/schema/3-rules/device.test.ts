import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Person } from '../../testDatabase.ts'
import { openPharmacy } from '../../testPharmacy.ts'

let test: Awaited<ReturnType<typeof openPharmacy>>

beforeAll(async () => {
  test = await openPharmacy()
})
afterAll(() => test.close())

const noRight = '42501 Bu amal uchun ruxsat yo‘q'
const archive = (person: Person, kind: string, id: string) => test.tryTo(person, `select archive_entity($1, $2, 'yopildi')`, [kind, id])
const restore = (person: Person, kind: string, id: string) => test.tryTo(person, 'select restore_entity($1, $2)', [kind, id])

it('archives and restores every kind', async () => {
  const branch = await test.newBranch()
  const own = { pharmacy_id: test.pharmacy.id, branch_id: branch.id }
  const profileOf = async ({ id }: Person) =>
    (await test.stored<{ id: string }>('select id from profiles where user_id = $1', [id]))[0]?.id ?? ''
  const campaign = {
    ...own,
    medicine_name: 'Aspirin',
    total_quantity: 5,
    bonus_per_unit: 1,
    start_date: '2020-03-01',
    end_date: '2026-04-01',
  }
  const kinds: [string, string, string, string, string][] = [
    ['employee', 'profiles', await profileOf(await test.pharmacy.hire('xodim', branch.id)), 'employee_status', 'active'],
    ['manager', 'profiles', await profileOf(branch.manager), 'employee_status', 'active'],
    ['branch', 'branches', branch.id, 'is_active', 'true'],
    ['supplier', 'suppliers', await test.insert('suppliers', { ...own, nom: 'Asklepiy' }), 'is_deleted', 'false'],
    ['doctor', 'doctors', await test.insert('doctors', { ...own, ism: 'Lola' }), 'is_active', 'true'],
    [
      'motivation',
      'motivation_campaigns',
      await test.insert('motivation_campaigns', { ...campaign, remaining_quantity: 5 }),
      'status',
      'active',
    ],
  ]
  const archived: Record<string, string> = { employee: 'archived', manager: 'archived', branch: 'false', motivation: 'archived' }
  for (const [kind, table, id, column, state] of kinds) {
    const stateNow = async () =>
      (await test.stored<{ state: string }>(`select ${column}::text as state from ${table} where id = $1`, [id]))[0]?.state
    const listed = () => test.ask(test.director, 'select entity_type, reason, archived_by from v_archive_items where entity_id = $1', [id])
    expect([kind, await archive(test.director, kind, id)]).toEqual([kind, 'ok'])
    expect(await listed()).toEqual([{ entity_type: kind, reason: 'yopildi', archived_by: test.director.id }])
    expect(await stateNow()).toBe(archived[kind] ?? state)
    expect(await restore(test.director, kind, id)).toBe('ok')
    expect(await listed()).toEqual([])
    expect(await stateNow()).toBe(state)
  }
})

it('refuses what is not there and what is not for the caller', async () => {
  const branch = await test.newBranch()
  const other = await test.newBranch()
  const stranger = await test.newPharmacy()
  const own = { pharmacy_id: test.pharmacy.id, nom: 'Asklepiy' }
  const everywhere = await test.insert('suppliers', own)
  const supplier = await test.insert('suppliers', { ...own, branch_id: branch.id })
  const [director] = await test.stored<{ id: string }>('select id from profiles where user_id = $1', [test.director.id])
  const cases: [Person, string, string, string][] = [
    [test.director, 'employee', director?.id ?? '', noRight],
    [test.director, 'employee', randomUUID(), 'P0001 Yozuv topilmadi'],
    [test.director, 'sales', branch.id, 'P0001 Yozuv topilmadi'],
    [stranger.director, 'branch', branch.id, 'P0001 Yozuv topilmadi'],
    [branch.manager, 'branch', branch.id, noRight],
    [other.manager, 'supplier', supplier, noRight],
    [branch.manager, 'supplier', supplier, 'ok'],
    [branch.manager, 'supplier', everywhere, 'ok'],
  ]
  for (const [person, kind, id, outcome] of cases) expect(await archive(person, kind, id)).toBe(outcome)
  expect(await restore(branch.manager, 'supplier', supplier)).toBe(noRight)
})

it("keeps a frozen person's reason when somebody restores him by mistake", async () => {
  const { id } = await test.newBranch()
  const frozen = { employee_status: 'frozen', status_reason: 'ta’tilda' }
  const person = await test.pharmacy.hire('xodim', id, frozen)
  const read = 'select id, employee_status, status_reason from profiles where user_id = $1'
  const [profile] = await test.stored<{ id: string }>(read, [person.id])
  await restore(test.director, 'employee', profile?.id ?? '')
  expect(await test.stored(read, [person.id])).toEqual([{ id: profile?.id, ...frozen }])
})

it('moves the token of a phone to whoever signs in there', async () => {
  const branch = await test.newBranch()
  const employee = await test.pharmacy.hire('xodim', branch.id)
  const register = (person: Person) => test.tryTo(person, `select register_device_token('phone-1', 'Redmi 9', '1.1.0')`)
  const switchOff = (person: Person) => test.ask(person, `update device_tokens set is_active = false where token = 'phone-1' returning id`)
  const seenBy = (person: Person) => test.ask(person, 'select is_active, device_name from device_tokens')

  expect(await register(branch.manager)).toBe('ok')
  expect(await switchOff(branch.manager)).toHaveLength(1)
  expect(await register(employee)).toBe('ok')
  expect(await seenBy(branch.manager)).toEqual([])
  expect(await switchOff(branch.manager)).toEqual([])
  expect(await seenBy(employee)).toEqual([{ is_active: true, device_name: 'Redmi 9' }])
})
