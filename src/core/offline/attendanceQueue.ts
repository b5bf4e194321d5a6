import { deleteOutboxRecord, enqueueOutboxRecord, listWaitingRecords, refreshOutboxCounts } from './outbox'

/** What the sync engine asks of the attendance events, which wait in a queue of their own. */
type AttendanceQueue = {
  countPendingAttendanceEvents(): Promise<number>
  /** Of these, the arrivals and departures. */
  countWaitingSessions(): Promise<number>
  drainAttendanceQueue(): Promise<{ succeeded: number; failed: number; remaining: number }>
}

let queue: AttendanceQueue = {
  countPendingAttendanceEvents: async () => 0,
  countWaitingSessions: async () => 0,
  drainAttendanceQueue: async () => ({ succeeded: 0, failed: 0, remaining: 0 }),
}

export function registerAttendanceQueue(attendance: AttendanceQueue): void {
  queue = attendance
}

export const countWaitingSessions = (): Promise<number> => queue.countWaitingSessions().catch(() => 0)

/** Sees to it that the outbox holds one record for all waiting attendance events, and none when none waits. Never fails. */
export async function ensureAttendanceDrainOp(): Promise<void> {
  try {
    if ((await queue.countPendingAttendanceEvents()) > 0) {
      await enqueueOutboxRecord('CREATE_ATTENDANCE', { mode: 'attendance' }, { dedupeKey: 'attendance:drain' })
    } else for (const { id } of await listWaitingRecords('CREATE_ATTENDANCE')) await deleteOutboxRecord(id)
  } catch {
    // The events stay in their queue, and the next run tries again.
  }
}

/** Somebody's arrival has just been kept, or sent by its own page: the sign above all pages must not say otherwise until the next run. */
export async function showWaitingAttendance(): Promise<void> {
  await ensureAttendanceDrainOp()
  await refreshOutboxCounts().catch(() => undefined)
}

/** The outbox handler of that record, which stays as long as an event does. */
export async function sendAttendanceEvents(): Promise<void> {
  const { remaining } = await queue.drainAttendanceQueue()
  if (remaining > 0) throw new Error('Davomat yozuvlari yuborilmadi')
}
