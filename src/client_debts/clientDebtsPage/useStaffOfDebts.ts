import { useQuery } from '@tanstack/react-query'
import { useBranches, useBranchNames } from '#/core/query/referenceData'
import { useAuth } from '#/core/session/useAuth'
import { employeeCreditLimit } from '../clientDebts'
import { debtStaffQuery } from './creditBookQueries'

/** The people and branches behind the debts, by their ids; "—" for whom nobody knows. */
export function useStaffOfDebts() {
  const { profile } = useAuth()
  const staff = useQuery(debtStaffQuery).data ?? []
  const branches = useBranches().data ?? []
  const branchNames = useBranchNames()
  const byId = new Map(staff.map((person) => [person.user_id, person]))
  const branchById = new Map(branches.map((branch) => [branch.id, branch]))
  const nameOf = (userId: string | null) => (userId && byId.get(userId)?.ism) || '—'
  const managerOf = (branchId: string) => branchById.get(branchId)?.manager_user_id ?? null

  return {
    staff,
    branches,
    nameOf,
    branchName: (branchId: string | null) => branchNames.get(branchId ?? '') ?? '—',
    branchOf: (userId: string) => byId.get(userId)?.branch_id ?? '',
    managerName: (branchId: string) => nameOf(managerOf(branchId)),
    /** Whom clients of the branch may call. */
    contactPhone: (branchId: string) => byId.get(managerOf(branchId))?.telefon || null,
    ownCreditLimit: employeeCreditLimit({ role: profile?.role, credit_limit: byId.get(profile?.user_id ?? '')?.credit_limit }),
  }
}

export type StaffOfDebts = ReturnType<typeof useStaffOfDebts>
