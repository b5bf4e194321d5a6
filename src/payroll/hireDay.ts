import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import type { DayKey } from '#/core/days'

/** From this day on the employee's cycles have thirty days. */
export const setHireDay = (userId: string, day: DayKey): Promise<Outcome> =>
  outcomeOf(backendClient.rpc('set_employee_hired_at', { _user_id: userId, _date: day }).throwOnError())
