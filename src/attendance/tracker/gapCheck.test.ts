import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../../tests/application.ts'

let app: Application
beforeAll(async () => {
  app = await startApplication('employee')
})
afterAll(() => app.close())

const MINUTE_MS = 60_000

test('a clock ten minutes ahead is no gap, a silence of twenty is one', async () => {
  const { recordCheckIn } = await import('../capture/recordAttendance')
  const { findTrackingGap } = await import('./gapCheck')
  const person = { user_id: app.pharmacy.employee.id, branch_id: app.pharmacy.branches[0] }
  const now = Date.now() + 10 * MINUTE_MS
  vi.useFakeTimers({ toFake: ['Date'], now })
  const { attendance_id } = await recordCheckIn(person)
  const session = { userId: person.user_id, sessionId: attendance_id, branchId: person.branch_id, lat: 41, lng: 69 }
  expect(await findTrackingGap(session, now)).toBe(false)
  vi.setSystemTime(now + 20 * MINUTE_MS)
  expect(await findTrackingGap(session, now)).toBe(true)
})
