import { isDirector } from './roles'

type StaffQuery<Query> = { is(column: 'archived_at', value: null): Query; neq(column: 'role', value: 'direktor'): Query }

/** Narrows a read of `profiles` to those who work for the business, frozen ones included. */
export function scopeActiveStaff<Query extends StaffQuery<Query>>(query: Query): Query {
  return query.is('archived_at', null).neq('role', 'direktor')
}

/** Who registered himself and waits, or was refused, is none of the staff. For a read: `.not('status', 'in', APPLICANTS)`. */
export const APPLICANTS = '(pending,rejected)'
export const isApplicant = (status: string | null | undefined): boolean => status === 'pending' || status === 'rejected'

type StaffProfile = { role: string; archived_at: string | null; employee_status?: string | null; status?: string | null }

/** Whether somebody is at work these days: neither the director, nor frozen, nor gone, nor still to be admitted. */
export function isActiveStaff(profile: StaffProfile | null | undefined): boolean {
  if (!profile || isDirector(profile.role) || profile.archived_at) return false
  if (isApplicant(profile.status)) return false
  return !profile.employee_status || profile.employee_status === 'active'
}
