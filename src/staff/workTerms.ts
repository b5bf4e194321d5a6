import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { type Leave, leaveDaysOf } from './expectedDays'

/** Older rows spell it differently. */
const GRANTED = '(tasdiqlangan,tasdiqlandi,approved)'

/** The granted leave that touches these days, of some people or of all whom the user may see. */
export const fetchLeaves = ({ from, to }: DateRange, userIds?: readonly string[]) =>
  fetchAllPages((first, last) => {
    const leaves = backendClient.from('leave_requests').select('user_id, boshlanish_sana, tugash_sana, status')
    const granted = leaves.filter('status', 'in', GRANTED).lte('boshlanish_sana', to).gte('tugash_sana', from)
    return (userIds ? granted.in('user_id', userIds) : granted).order('id').range(first, last)
  })

export const TERMS_COLUMNS = 'user_id, hired_at, work_start_time, work_end_time, branches:branch_id(off_days)' as const

type Person = {
  user_id: string | null
  hired_at: string | null
  work_start_time: string
  work_end_time: string
  branches: { off_days: number[] } | null
}

/** When somebody works: at his own hours, but not on his branch's days off. */
export const workTimesOf = (person: Omit<Person, 'user_id'>) => ({
  workStart: person.work_start_time,
  workEnd: person.work_end_time,
  offDays: person.branches?.off_days.length ? person.branches.off_days : [0],
  hiredAt: person.hired_at,
})

/** When somebody has to come: at his times, unless he is on leave. */
export const workTermsOf = (person: Person, leaves: readonly (Leave & { user_id: string })[]) => ({
  ...workTimesOf(person),
  leaveDays: leaveDaysOf(leaves.filter(({ user_id }) => user_id === person.user_id)),
})
