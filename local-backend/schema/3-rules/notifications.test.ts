import { afterAll, beforeAll, expect, it } from 'vitest'
import { openTestDatabase } from '../../testDatabase.ts'

let test: Awaited<ReturnType<typeof openTestDatabase>>

beforeAll(async () => {
  test = await openTestDatabase()
})
afterAll(() => test.close())

it('takes notices to colleagues, but none that look like a daily report or go to another pharmacy', async () => {
  const { director, hire, newBranch } = await test.newPharmacy()
  const employee = await hire('xodim', await newBranch())
  const stranger = await test.newPharmacy()
  const write = (recipient: { id: string }, type = 'info') =>
    test.tryTo(employee, `insert into notifications (user_id, title, type) values ($1, 'Salom', $2)`, [recipient.id, type])
  expect(await write(director)).toBe('ok')
  for (const type of ['daily_report', 'Daily_Report']) expect(await write(director, type)).toMatch(/^42501 .*row-level security/)
  expect(await write(stranger.director)).toMatch(/^42501 .*row-level security/)
})
