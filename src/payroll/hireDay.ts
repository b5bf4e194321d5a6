import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import type { DayKey } from '#/core/days'
import { isDirector } from '#/core/session/roles'
import { tashkentDate } from '#/core/tashkent'

const storeHireDay = (_user_id: string, _date: DayKey) => backendClient.rpc('set_employee_hired_at', { _user_id, _date }).throwOnError()

/** From this day on the employee's cycles have thirty days. */
export const setHireDay = (userId: string, day: DayKey): Promise<Outcome> => outcomeOf(storeHireDay(userId, day))

type Archived = { /** Of his profile. */ id: string; archived_at: string }

/** Whoever returns from the archive is paid from this day on, and not for his time away. On the day on which he left, it was a mistake. */
export const setDayBack = (person: Archived, day: DayKey): Promise<Outcome> => outcomeOf(storeDayBack(person, day))

async function storeDayBack({ id, archived_at }: Archived, day: DayKey) {
  if (day <= tashkentDate(archived_at)) return
  const { data } = await backendClient.from('profiles').select('user_id, role').eq('id', id).single().throwOnError()
  if (data.user_id && !isDirector(data.role)) await storeHireDay(data.user_id, day)
}
