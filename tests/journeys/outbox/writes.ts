import type { EntryOptions, OutboxOperation, OutboxPayload } from '#/core/offline/outbox'

export type Write = {
  amount: number
  kind: OutboxOperation
  payload: Extract<OutboxPayload, { table: 'expenses' | 'sales' }>
  options: EntryOptions & { id: string }
}
type Author = { id: string; branch: string }

/** An expense as the expense screen queues it. */
export function expense(author: Author, amount: number, branch = author.branch): Write {
  const row = { branch_id: branch, created_by: author.id, miqdor: amount, sana: '2026-09-10', turi: 'Boshqa', sabab: 'Suv' }
  return {
    amount,
    kind: 'CREATE_EXPENSE',
    payload: { mode: 'insert', table: 'expenses', row },
    options: { id: crypto.randomUUID(), userId: author.id, branchId: branch },
  }
}

/** A day's sale as the sales service queues it. */
export function sale(author: Author, sana: string, amount: number): Write {
  const id = crypto.randomUUID()
  const row = { id, user_id: author.id, branch_id: author.branch, sana, naxt: amount, haqiqiy_naxt: amount }
  return {
    amount,
    kind: 'CREATE_SALE',
    payload: { mode: 'insert', table: 'sales', row },
    options: { id, entityId: id, userId: author.id, branchId: author.branch, dedupeKey: `sale:${author.branch}:${sana}` },
  }
}
