import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { logFailure, withTimeout } from '#/core/backend/requests'
import { readStoredSessionUser } from '#/core/backend/storedSession'
import type { DayKey } from '#/core/days'
import { isPassingFault } from '#/core/offline/classifySyncError'
import { dropRecord, enqueueOfflineOperation, keepWhileSending, letGo } from '#/core/offline/outbox'
import { isHeldUp } from '#/core/offline/syncEngine'
import type { NewExpense } from './expenseForm'

export type ExpenseResult =
  /** `sana`: the shift day under which the backend has stored it. */
  | { ok: true; sana: DayKey; isWaiting?: undefined }
  /** It waits on the device for the network. */
  | { ok: true; isWaiting: true }
  | { ok: false; error: string }

/** The expense is on the device now, whatever becomes of the page. Answers what is to be done when the backend refuses it. */
export type OnKept = () => () => void

const TAKEN_KEY_CODE = '23505'
/** A device that takes longer to keep or delete a record is as good as a full one. */
const DEVICE_LIMIT_MS = 2000

/**
 * Stores an expense once, by its id. It is kept on the device before it is sent, and waits there when no answer comes: the network may
 * have swallowed the expense, or only the answer.
 */
export async function createExpense(expense: NewExpense, id: string, onKept: OnKept = () => () => {}): Promise<ExpenseResult> {
  const record = toRecord(expense, id)
  if (navigator.onLine === false) return keepForLater(record)
  const isKept = await withTimeout(keepWhileSending(...record), DEVICE_LIMIT_MS).then(
    () => true,
    () => false,
  )
  const takeBack = isKept ? onKept() : () => {}
  try {
    // A sale that waits on the device closes its shift before this expense, which would enter it otherwise.
    if (isKept && (await withTimeout(isHeldUp(id), DEVICE_LIMIT_MS).catch(() => false))) return await keepForLater(record, isKept)
    const sana = await insertOnce(expense, id)
    await forget(id)
    return { ok: true, sana }
  } catch (error) {
    // Once his session has ended the backend refuses whatever the author sends.
    if (isPassingFault(error) || readStoredSessionUser()?.id !== expense.created_by)
      return await keepForLater(toRecord(expense, id, true), isKept)
    await forget(id)
    takeBack()
    return { ok: false, error: toFriendlyError(error, 'Xarajat kiritishda xatolik') }
  } finally {
    letGo(id)
  }
}

function toRecord(row: NewExpense, id: string, mayBeStored = false) {
  const options = { id, userId: row.created_by, branchId: row.branch_id, mayBeStored }
  return ['CREATE_EXPENSE', { mode: 'insert', table: 'expenses', row }, options] as const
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

/** `isKept`: the record is on the device already, and waits there even if it cannot be changed any more. */
async function keepForLater(record: ReturnType<typeof toRecord>, isKept = false): Promise<ExpenseResult> {
  letGo(record[2].id)
  try {
    await enqueueOfflineOperation(...record)
  } catch (error) {
    logFailure('createExpense', error)
    if (!isKept) return { ok: false, error: 'Xarajat saqlanmadi: internet yo‘q, qurilmaga ham yozib bo‘lmadi. Qayta urinib ko‘ring' }
  }
  return { ok: true, isWaiting: true }
}

/** Should the record stay, the backend knows the expense by its id. */
const forget = (id: string) => withTimeout(dropRecord(id), DEVICE_LIMIT_MS).catch((error) => logFailure('createExpense', error))
