import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from '../../../tests/application'
import type { UserFormValues } from './accountForm'

let app: Application

beforeAll(async () => {
  app = await startApplication()
})
afterAll(() => app.close())

it('directors who save the same person at once keep what each has changed, and never undo one another unseen', async () => {
  const { toUserForm } = await import('./accountForm')
  const { updateUser } = await import('./accounts')
  const { fetchStoredMember } = await import('../staffDirectory')
  const { rows } = await app.backend.database.owner.query<{ id: string }>(
    `update profiles set hired_at = '2026-01-05T09:00+05:00', baza_maosh = 3000000 where user_id = $1 returning id`,
    [app.pharmacy.employee.id],
  )
  await app.backend.database.owner.query(`update branches set work_start = '10:00'`)
  const id = rows[0]?.id ?? ''
  const member = await fetchStoredMember(id)
  const save = (changes: Partial<UserFormValues>) => updateUser({ member, form: { ...toUserForm(member), ...changes } })

  const changes: Partial<UserFormValues>[] = [{ telefon: '+998 90 123 45 67' }, { hired_at: '2026-01-06' }, { baza_maosh: '4000000' }]
  expect(await Promise.all(changes.map(save))).toEqual(Array(3).fill({ ok: true }))
  const stored = {
    telefon: '+998901234567',
    hired_at: '2026-01-06T09:00:00+05:00',
    baza_maosh: 4_000_000,
    work_start_time: '10:00:00', // like his branch
  }
  expect(await fetchStoredMember(id)).toMatchObject(stored)

  expect(await save({ baza_maosh: '5000000' })).toEqual({ ok: false, error: expect.stringMatching("^Yozuv hozirgina o'zgartirilgan") })
  expect(await save({ baza_maosh: '4000000' })).toEqual({ ok: true }) // his own attempt, whose answer got lost
  expect(await fetchStoredMember(id)).toMatchObject(stored)
})
