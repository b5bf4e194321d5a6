import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { type Application, startApplication } from '../../tests/application.ts'

let application: Application
beforeAll(async () => {
  application = await startApplication()
})
afterAll(async () => {
  vi.useRealTimers()
  await application.close()
})

test('the month until today, without its Sundays; a failed read is no absence', async () => {
  const { backend, pharmacy } = application
  const { getMonthAttendanceStats } = await import('./employeeStats')
  const id = pharmacy.employee.id
  const checkIns = [new Date(2026, 3, 30, 23, 30), new Date(2026, 4, 3, 9), new Date(2026, 4, 4, 0, 30), new Date(2026, 4, 4, 14)]
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     select $1, $2, $3, moment, moment + interval '10 minutes' from unnest($4::timestamptz[]) moment`,
    [pharmacy.id, id, pharmacy.branches[0], checkIns.map((moment) => moment.toISOString())],
  )
  vi.useFakeTimers({ now: new Date(2026, 4, 6, 12), toFake: ['Date'] }) // a Wednesday
  expect(await getMonthAttendanceStats(id)).toEqual({ workedDays: 2, absentDays: 4, lastAbsenceDate: '2026-05-06' })
  await backend.database.owner.query(`update profiles set hired_at = '2026-05-05T09:00:00+05:00' where user_id = $1`, [id])
  expect(await getMonthAttendanceStats(id)).toEqual({ workedDays: 2, absentDays: 2, lastAbsenceDate: '2026-05-06' })
  await backend.database.owner.query(
    `insert into leave_requests (pharmacy_id, user_id, boshlanish_sana, tugash_sana, status) values ($1, $2, '2026-05-06', '2026-05-08', 'tasdiqlangan')`,
    [pharmacy.id, id],
  )
  expect(await getMonthAttendanceStats(id)).toEqual({ workedDays: 2, absentDays: 1, lastAbsenceDate: '2026-05-05' })
  await expect(getMonthAttendanceStats('nobody')).rejects.toMatchObject({ code: '22P02' })
})
