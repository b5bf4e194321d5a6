import { expect, test } from 'vitest'
import { ensureAttendanceDrainOp, registerAttendanceQueue, sendAttendanceEvents } from './attendanceQueue'
import { listOutboxRecords } from './outbox'

test('one record stands for all waiting attendance events, and goes with the last of them', async () => {
  await ensureAttendanceDrainOp()
  expect(await listOutboxRecords()).toEqual([])

  let waiting = 3
  registerAttendanceQueue({
    countPendingAttendanceEvents: async () => waiting,
    countWaitingSessions: async () => 1,
    drainAttendanceQueue: async () => ({ succeeded: 2, failed: 1, remaining: 1 }),
  })
  await ensureAttendanceDrainOp()
  await ensureAttendanceDrainOp()
  const [drain, ...others] = await listOutboxRecords()
  expect([drain?.payload, others]).toEqual([{ mode: 'attendance' }, []])
  await expect(sendAttendanceEvents()).rejects.toThrow('Davomat yozuvlari yuborilmadi')
  waiting = 0
  await ensureAttendanceDrainOp()
  expect(await listOutboxRecords()).toEqual([])
})
