import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import type { DayKey } from '#/core/days'

export type Marking = { ids: string[]; paid: boolean; note: string }

/** Says that cycles were paid outside the books, or takes that back. No money moves. */
export const markCyclesPaid = ({ ids, paid, note }: Marking): Promise<Outcome> =>
  outcomeOf(backendClient.rpc('mark_cycles_paid', { _ids: ids, _paid: paid, _note: note.trim() || null }).throwOnError())

/** From this day on the employee's cycles have thirty days. */
export const setHireDay = (userId: string, day: DayKey): Promise<Outcome> =>
  outcomeOf(backendClient.rpc('set_employee_hired_at', { _user_id: userId, _date: day }).throwOnError())
