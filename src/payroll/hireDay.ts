import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'
import { addDays, type DayKey } from '#/core/days'
import { isDirector } from '#/core/session/roles'
import { tashkentDate } from '#/core/tashkent'

const storeHireDay = (_user_id: string, _date: DayKey) => backendClient.rpc('set_employee_hired_at', { _user_id, _date }).throwOnError()

/** From this day on the employee's cycles have thirty days. */
export const setHireDay = (userId: string, day: DayKey): Promise<Outcome> => outcomeOf(storeHireDay(userId, day))

/** The first day on which who was archived then can be back. None on the same day: that was a mistake, and his wages go on. */
export function firstDayBack(archivedAt: string, today: DayKey): DayKey | undefined {
  const left = tashkentDate(archivedAt)
  return left < today ? addDays(left, 1) : undefined
}

/** Whoever returns from the archive is paid from this day on, and not for his time away. By the id of his profile. */
export const setDayBack = (profileId: string, day: DayKey): Promise<Outcome> => outcomeOf(storeDayBack(profileId, day))

async function storeDayBack(profileId: string, day: DayKey) {
  const { data } = await backendClient.from('profiles').select('user_id, role').eq('id', profileId).single().throwOnError()
  if (data.user_id && !isDirector(data.role)) await storeHireDay(data.user_id, day)
}
