import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { TERMS_COLUMNS, USUAL_TERMS, type WorkTerms, workTermsOf } from './workTerms'

/** Older rows spell it differently. */
const GRANTED = '(tasdiqlangan,tasdiqlandi,approved)'

/** The granted leave that touches these days, and other days on which nobody is missed, of some people or of all whom the user may see. */
export async function fetchLeaves({ from, to }: DateRange, userIds?: readonly string[]) {
  const [leaves, freeDays] = await Promise.all([
    fetchAllPages((first, last) => {
      const leaves = backendClient.from('leave_requests').select('user_id, boshlanish_sana, tugash_sana')
      const granted = leaves.filter('status', 'in', GRANTED).lte('boshlanish_sana', to).gte('tugash_sana', from)
      return (userIds ? granted.in('user_id', userIds) : granted).order('id').range(first, last)
    }),
    fetchAllPages((first, last) => {
      const days = backendClient.rpc('free_days', { _from: from, _to: to })
      return (userIds ? days.in('user_id', userIds) : days).order('user_id').order('day').range(first, last)
    }),
  ])
  return [...leaves, ...freeDays.map(({ user_id, day }) => ({ user_id, boshlanish_sana: day, tugash_sana: day, isRest: true }))]
}

/** When each member of the staff has to come on these days. */
export async function fetchStaffTerms(days: DateRange): Promise<(person: { user_id: string }) => WorkTerms> {
  const [staff, leaves] = await Promise.all([
    fetchAllPages((first, last) => backendClient.from('profiles').select(TERMS_COLUMNS).order('id').range(first, last)),
    fetchLeaves(days),
  ])
  const terms = new Map(staff.map((person) => [person.user_id, workTermsOf(person, leaves)]))
  return ({ user_id }) => terms.get(user_id) ?? USUAL_TERMS
}
