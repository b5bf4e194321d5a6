import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { UNKNOWN_TERMS, type WorkTerms } from './workTerms'

/** When each of these people has to come on these days; without a list, when everybody has whom the user may judge. */
export async function fetchStaffTerms(
  { from, to }: DateRange,
  userIds?: readonly string[],
): Promise<(person: { user_id: string | null }) => WorkTerms> {
  const rows = await fetchAllPages((first, last) =>
    backendClient
      .rpc('work_terms', { _from: from, _to: to, _people: userIds && [...userIds] })
      .order('user_id')
      .range(first, last),
  )
  const terms = new Map(
    rows.map(({ user_id, since, work_start, work_end, free, other_hours }) => [
      user_id,
      { workStart: work_start, workEnd: work_end, since, free, otherHours: other_hours } as WorkTerms,
    ]),
  )
  return ({ user_id }) => terms.get(user_id ?? '') ?? UNKNOWN_TERMS
}
