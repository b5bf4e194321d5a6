import { backendClient } from '#/core/backend/client'
import { toFriendlyError } from '#/core/backend/errors'
import { withTimeout } from '#/core/backend/requests'
import type { DayKey } from '#/core/days'

type Result = { ok: true } | { ok: false; error: string }

async function call(request: PromiseLike<unknown>): Promise<Result> {
  try {
    await withTimeout(request)
    return { ok: true }
  } catch (error) {
    return { ok: false, error: toFriendlyError(error) }
  }
}

export type Marking = { ids: string[]; paid: boolean; note: string }

/** Says that cycles were paid outside the books, or takes that back. No money moves. */
export const markCyclesPaid = ({ ids, paid, note }: Marking): Promise<Result> =>
  call(backendClient.rpc('mark_cycles_paid', { _ids: ids, _paid: paid, _note: note.trim() || null }).throwOnError())

/** From this day on the employee's cycles have thirty days. */
export const setHireDay = (userId: string, day: DayKey): Promise<Result> =>
  call(backendClient.rpc('set_employee_hired_at', { _user_id: userId, _date: day }).throwOnError())
