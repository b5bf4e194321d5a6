import { expect, test } from 'vitest'
import { ensureAttendanceDrainOp, registerAttendanceQueue, sendAttendanceEvents } from './attendanceQueue'
import { listOutboxRecords, patchOutboxRecord } from './outbox'

test('one record stands for all waiting attendance events, and failures never end the sending for good', async () => {
  await ensureAttendanceDrainOp()
  expect(await listOutboxRecords()).toEqual([])

  registerAttendanceQueue({
    countPendingAttendanceEvents: async () => 3,
    drainAttendanceQueue: async () => ({ succeeded: 0, failed: 3, remaining: 3 }),
  })
  await ensureAttendanceDrainOp()
  await ensureAttendanceDrainOp()
  const [drain, ...others] = await listOutboxRecords()
  expect([drain?.payload, others]).toEqual([{ mode: 'attendance' }, []])
  await expect(sendAttendanceEvents()).rejects.toThrow('Davomat yozuvlari yuborilmadi')

  await patchOutboxRecord(drain?.id ?? '', { status: 'conflict', retry_count: 10 })
  await ensureAttendanceDrainOp()
  expect(await listOutboxRecords()).toMatchObject([{ id: drain?.id, status: 'failed', retry_count: 0 }])
})
