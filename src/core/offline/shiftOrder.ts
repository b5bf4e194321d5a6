import { listWaitingRecords, type OutboxOperation, type OutboxRecord } from './outbox'

/** Of what may wait on the device, all that the backend books into the shift that is open when it arrives: its `book_day` dates it. */
const SHIFT_RECORDS: OutboxOperation[] = ['CREATE_EXPENSE']
const FAILURES_WAITED_FOR = 3

/**
 * A sale closes the shift of its branch. So it keeps its order with the records of the shift, but a day's takings do not wait longer
 * than some minutes for a record that fails again and again.
 */
export function mustWaitFor(record: OutboxRecord, earlier: OutboxRecord): boolean {
  if (earlier.retry_count >= FAILURES_WAITED_FOR || record.branch_id === null || record.branch_id !== earlier.branch_id) return false
  const kinds = [record.operation_type, earlier.operation_type]
  return kinds.includes('CREATE_SALE') && kinds.some((kind) => SHIFT_RECORDS.includes(kind))
}

/** Whether the record must not be sent yet, because one that belongs before it is still on the device. */
export async function isHeldUp(id: string): Promise<boolean> {
  const records = await listWaitingRecords()
  const index = records.findIndex((record) => record.id === id)
  const record = records[index]
  return record !== undefined && records.slice(0, index).some((earlier) => mustWaitFor(record, earlier))
}

/** For records of the shift that are never kept on the device: whether one that is sent now would overtake a sale of its branch. */
export async function isSaleWaiting(branchId: string): Promise<boolean> {
  const sales = await listWaitingRecords('CREATE_SALE')
  return sales.some((sale) => sale.branch_id === branchId && sale.retry_count < FAILURES_WAITED_FOR)
}
