import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { APPLICANTS, scopeActiveStaff } from '#/core/session/staffScope'

/** Who works for the business today, by name: of one branch, or of all of them. */
export const activeStaffQuery = (branchId: string | null) =>
  queryOptions({
    queryKey: ['salary-staff', branchId] as const,
    queryFn: async () => {
      const staff = scopeActiveStaff(backendClient.from('profiles').select('user_id, ism, branch_id')).not('status', 'in', APPLICANTS)
      const { data } = await (branchId ? staff.eq('branch_id', branchId) : staff).order('ism').throwOnError()
      // Who has not signed in yet has no account, and no records.
      return data.flatMap(({ user_id, ...person }) => (user_id ? [{ user_id, ...person }] : []))
    },
  })
