import { expect, test } from 'vitest'
import { ensureAttendanceDrainOp, registerAttendanceQueue, sendAttendanceEvents } from './attendanceQueue'
import { listOutboxRecords } from './outbox'

test('one record stands for all waiting attendance events', async () => {
  await ensureAttendanceDrainOp()
  expect(await listOutboxRecords()).toEqual([])

  registerAttendanceQueue({
    countPendingAttendanceEvents: async () => 3,
    countWaitingSessions: async () => 1,
    drainAttendanceQueue: async () => ({ succeeded: 2, failed: 1, remaining: 1 }),
  })
  await ensureAttendanceDrainOp()
  await ensureAttendanceDrainOp()
  const [drain, ...others] = await listOutboxRecords()
  expect([drain?.payload, others]).toEqual([{ mode: 'attendance' }, []])
  await expect(sendAttendanceEvents()).rejects.toThrow('Davomat yozuvlari yuborilmadi')
})
