import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'
import { type OnKept, sendOrKeep } from '#/core/offline/sendOrKeep'
import type { NewExpense } from './expenseForm'

export type { OnKept }
export type ExpenseResult =
  /** `sana`: the shift day under which the backend has stored it. */
  | { ok: true; sana: DayKey; isWaiting?: undefined }
  /** It waits on the device for the network. */
  | { ok: true; isWaiting: true }
  | { ok: false; error: string }

const TAKEN_KEY_CODE = '23505'
const UNANSWERED = "Server javob bermayapti. Qayta urinib ko'ring."
const LOST = 'Xarajat saqlanmadi: internet yo‘q, qurilmaga ham yozib bo‘lmadi. Qayta urinib ko‘ring'

/** Stores an expense once, by its id. */
export async function createExpense(expense: NewExpense, id: string, onKept: OnKept = () => () => {}): Promise<ExpenseResult> {
  const options = { id, userId: expense.created_by, branchId: expense.branch_id }
  const entry = ['CREATE_EXPENSE', { mode: 'insert', table: 'expenses', row: expense }, options] as const
  const sent = await sendOrKeep(entry, () => insertOnce(expense, id), onKept)
  if (sent.state === 'stored') return { ok: true, sana: sent.answer }
  if (sent.state === 'refused') return { ok: false, error: toFriendlyError(sent.error, 'Xarajat kiritishda xatolik') }
  if (sent.state === 'unanswered') return { ok: false, error: UNANSWERED }
  return sent.state === 'lost' ? { ok: false, error: LOST } : { ok: true, isWaiting: true }
}

async function insertOnce(expense: NewExpense, id: string): Promise<DayKey> {
  const insert = backendClient.from('expenses').insert({ ...expense, client_event_id: id })
  const { data, error, status } = await withTimeout(insert.select('sana').single())
  if (!error) return data.sana
  if (error.code !== TAKEN_KEY_CODE) throw Object.assign(error, { status })
  // An earlier attempt has arrived after all.
  const stored = backendClient.from('expenses').select('sana').eq('client_event_id', id)
  return (await withTimeout(stored.single().throwOnError())).data.sana
}
