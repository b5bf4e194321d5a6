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
  const checkIns = ['2026-04-30T23:30', '2026-05-03T09:00', '2026-05-04T00:30', '2026-05-04T14:00'].map((moment) => `${moment}+05:00`)
  await backend.database.owner.query(`update profiles set created_at = '2026-01-01' where user_id = $1`, [id])
  await backend.database.owner.query(
    `insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
     select $1, $2, $3, moment, moment + interval '10 minutes' from unnest($4::timestamptz[]) moment`,
    [pharmacy.id, id, pharmacy.branches[0], checkIns],
  )
  // The branch was open on all of these days.
  await backend.database.owner.query(
    `insert into sales (pharmacy_id, branch_id, user_id, sana, naxt)
     select $1, $2, $3, day, 500 from generate_series(date '2026-05-01', '2026-05-06', '1 day') day`,
    [pharmacy.id, pharmacy.branches[0], pharmacy.manager.id],
  )
  vi.useFakeTimers({ now: new Date('2026-05-06T12:00+05:00'), toFake: ['Date'] }) // a Wednesday
  // For the Sunday on which he worked, the 1st before it and the 5th after it may have been his day off.
  expect(await getMonthAttendanceStats(id)).toEqual({ workedDays: 2, absentDays: 2, lastAbsenceDate: '2026-05-06' })
  await backend.database.owner.query(`update profiles set hired_at = '2026-05-05T09:00:00+05:00' where user_id = $1`, [id])
  expect(await getMonthAttendanceStats(id)).toEqual({ workedDays: 2, absentDays: 2, lastAbsenceDate: '2026-05-06' })
  await backend.database.owner.query(
    `insert into leave_requests (pharmacy_id, user_id, boshlanish_sana, tugash_sana, status) values ($1, $2, '2026-05-06', '2026-05-08', 'tasdiqlangan')`,
    [pharmacy.id, id],
  )
  expect(await Promise.all([id, pharmacy.manager.id].map(getMonthAttendanceStats))).toEqual([
    { workedDays: 2, absentDays: 1, lastAbsenceDate: '2026-05-05' },
    { workedDays: 0, absentDays: 0, lastAbsenceDate: null }, // he has his account since today
  ])
  await expect(getMonthAttendanceStats('nobody')).rejects.toMatchObject({ code: '22P02' })
})
