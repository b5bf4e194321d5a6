import { createListeners } from '#/core/listeners'
import type { OutboxRecord } from './outbox'

const listeners = createListeners<OutboxRecord[]>('refusedRecords')
let refused: OutboxRecord[] = []

/** What the backend refused of the signed-in user's records, as far as he has not closed it. */
export const getRefusedRecords = (): OutboxRecord[] => refused
export const subscribeRefusedRecords = listeners.subscribe

export function showRefusedRecords(records: OutboxRecord[]): void {
  const isSame = records.length === refused.length && records.every(({ id, updated_at }, i) => isVersion(refused[i], id, updated_at))
  if (isSame) return
  refused = records
  listeners.notify(records)
}

function isVersion(record: OutboxRecord | undefined, id: string, updatedAt: number): boolean {
  return record?.id === id && record.updated_at === updatedAt
}
