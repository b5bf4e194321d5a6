import { backendClient } from '#/core/backend/client'
import { isTaken, toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import { compareWith, type Earlier, refuseDeleted } from '#/core/backend/storeOnce'
import type { DayKey } from '#/core/days'
import { type OnKept, sendOrKeep } from '#/core/offline/sendOrKeep'
import { forgetAttempt } from '#/core/query/unanswered'
import type { NewExpense } from './expenseForm'

export type { OnKept }

type ExpenseResult =
  /** `sana`: the shift day under which the backend has stored it. With `earlier`, an attempt had arrived before: `stands` is its amount. */
  | { ok: true; sana: DayKey; earlier?: undefined; isWaiting?: undefined }
  | { ok: true; stands: number; earlier: Earlier; isWaiting?: undefined }
  /** It waits on the device for the network. */
  | { ok: true; isWaiting: true }
  | { ok: false; error: string }

const UNANSWERED = "Server javob bermayapti. Qayta urinib ko'ring."
const LOST = "Xarajat saqlanmadi: internet yo'q, qurilmaga ham yozib bo'lmadi. Qayta urinib ko'ring"

/** Stores an expense once, by its id. `isRepeated`: an attempt got no answer, and the device could not keep it either. */
export async function createExpense(
  expense: NewExpense,
  id: string,
  onKept: OnKept = () => () => {},
  isRepeated = false,
): Promise<ExpenseResult> {
  try {
    const stored = isRepeated ? await withTimeout(findStored(id)) : null
    if (stored) return { ok: true, stands: stored.miqdor, earlier: compareWith(expense, stored) }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error, UNANSWERED) }
  }
  const options = { id, userId: expense.created_by, branchId: expense.branch_id }
  const entry = ['CREATE_EXPENSE', { mode: 'insert', table: 'expenses', row: expense }, options] as const
  const onDevice = () => {
    // From now on the device sees to it that it is stored once. An equal expense is another one.
    forgetAttempt(id)
    return onKept()
  }
  const sent = await sendOrKeep(entry, () => insertOnce(expense, id), onDevice)
  if (sent.state === 'stored') return { ok: true, sana: sent.answer }
  if (sent.state === 'unanswered') return { ok: false, error: UNANSWERED }
  if (sent.state === 'refused' || sent.state === 'lost') forgetAttempt(id)
  if (sent.state === 'refused') return { ok: false, error: toFriendlyError(sent.error, 'Xarajat kiritishda xatolik') }
  return sent.state === 'lost' ? { ok: false, error: LOST } : { ok: true, isWaiting: true }
}

async function insertOnce(expense: NewExpense, id: string): Promise<DayKey> {
  const insert = backendClient.from('expenses').insert({ ...expense, client_event_id: id })
  const { data, error, status } = await withTimeout(insert.select('sana').single())
  if (!error) return data.sana
  if (!isTaken(error)) throw Object.assign(error, { status })
  // An earlier attempt has arrived after all.
  const stored = backendClient.from('expenses').select('sana').eq('client_event_id', id)
  return (await withTimeout(stored.single().throwOnError())).data.sana
}

async function findStored(id: string) {
  const expenses = backendClient.from('expenses').select('is_deleted, miqdor, sabab')
  const { data } = await expenses.eq('client_event_id', id).maybeSingle().throwOnError()
  if (!data) return null
  const { is_deleted, ...stored } = data
  refuseDeleted({ is_deleted }, id)
  return stored
}
