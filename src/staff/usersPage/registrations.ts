import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { type Outcome, outcomeOf } from '#/core/backend/outcome'

const COLUMNS =
  'id, user_id, ism, first_name, last_name, role, branch_id, telefon, birth_date, goal, work_start_time, work_end_time, avatar_url, status, rejection_reason, submitted_at, branches:branch_id(nom)' as const

async function loadRegistrations() {
  const people = backendClient.from('profiles').select(COLUMNS).in('status', ['pending', 'rejected'])
  return (await people.order('submitted_at', { ascending: false }).throwOnError()).data
}

export type Registration = Awaited<ReturnType<typeof loadRegistrations>>[number]

/** Who registered himself and waits for the director, or was refused by him. */
export const registrationsQuery = queryOptions({ queryKey: ['registrations'], queryFn: loadRegistrations, staleTime: 0 })

/** `reason`: of a refusal, as typed. */
export type Decision = { userId: string; reason?: string }

export const decideRegistration = ({ userId, reason }: Decision): Promise<Outcome> =>
  outcomeOf(
    reason === undefined
      ? backendClient.rpc('approve_pending_user', { _user_id: userId }).throwOnError()
      : backendClient.rpc('reject_pending_user', { _user_id: userId, _reason: reason.trim() || null }).throwOnError(),
  )
