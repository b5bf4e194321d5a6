import { afterAll, beforeAll, expect, it } from 'vitest'
import { type Application, startApplication } from '../../tests/application'

let app: Application

beforeAll(async () => {
  app = await startApplication()
})
afterAll(() => app.close())

it.each([
  ['who comes back later is paid from that day on', 'employee', '2026-03-09', '2026-03-09'],
  ['who was archived by mistake keeps his hire day', 'employee', '2026-03-04', '2025-01-01'],
  ['a director has no wages', 'director', '2026-03-09', '2025-01-01'],
] as const)('%s', async (_, role, dayBack, hired) => {
  const { setDayBack } = await import('./hireDay')
  const { rows } = await app.backend.database.owner.query<{ id: string }>(
    `update profiles set hired_at = '2025-01-01T09:00+05:00' where user_id = $1 returning id`,
    [app.pharmacy[role].id],
  )
  const archived = { id: rows[0]?.id ?? '', archived_at: '2026-03-03T22:00:00Z' } // the fourth in Tashkent
  expect(await setDayBack(archived, dayBack)).toEqual({ ok: true })
  const { data } = await app.backendClient.from('profiles').select('hired_at').eq('id', archived.id).single()
  expect(data?.hired_at?.slice(0, 10)).toBe(hired)
})
