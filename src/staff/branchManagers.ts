import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'

type ProfileRow = Database['public']['Tables']['profiles']['Row']

const MANAGER_PROFILE_COLUMNS = 'user_id, ism, avatar_url, role, telefon, branch_id, status, created_at, archived_at'

type ManagerProfile = Pick<
  ProfileRow,
  'user_id' | 'ism' | 'avatar_url' | 'role' | 'telefon' | 'branch_id' | 'status' | 'created_at' | 'archived_at'
>
/** `derived`: the branch names nobody, so it is the manager who has been there longest. */
export type BranchManager = ManagerProfile & { derived: boolean }

type BranchRef = { id: string; manager_user_id?: string | null }

const warn = (what: string, branches: readonly BranchRef[], error: unknown) =>
  console.warn(`[branchManagers] ${what} manager lookup failed`, branches, error)

async function readNamedManagers(branches: readonly BranchRef[]): Promise<ManagerProfile[]> {
  const ids = branches.flatMap((branch) => branch.manager_user_id ?? [])
  if (ids.length === 0) return []
  const { data, error } = await backendClient.from('profiles').select(MANAGER_PROFILE_COLUMNS).in('user_id', ids)
  if (error) warn('explicit', branches, error)
  return data ?? []
}

async function readManagersOfStaff(branches: readonly BranchRef[]): Promise<ManagerProfile[]> {
  if (branches.length === 0) return []
  const managers = backendClient.from('profiles').select(MANAGER_PROFILE_COLUMNS).eq('role', 'menejer')
  const ids = branches.map((branch) => branch.id)
  const { data, error } = await managers.in('branch_id', ids).order('created_at')
  if (error) warn('derived', branches, error)
  return data ?? []
}

/** The managers by branch; a branch without one is missing. Never fails: who could not be read is missing too. */
export async function fetchBranchManagersMap(branches: readonly BranchRef[]): Promise<Map<string, BranchManager>> {
  const managers = new Map<string, BranchManager>()
  const named = await readNamedManagers(branches)
  for (const { id, manager_user_id } of branches) {
    const manager = manager_user_id && named.find((profile) => profile.user_id === manager_user_id)
    if (manager) managers.set(id, { ...manager, derived: false })
  }

  const others = branches.filter((branch) => !managers.has(branch.id))
  const candidates = await readManagersOfStaff(others)
  for (const { id } of others) {
    const own = candidates.filter((profile) => profile.branch_id === id)
    // Who has left was there before his successor.
    const manager = own.find((profile) => !profile.archived_at) ?? own[0]
    if (manager) managers.set(id, { ...manager, derived: true })
  }
  return managers
}

export async function fetchBranchManager(branchId: string, managerUserId?: string | null): Promise<BranchManager | null> {
  const managers = await fetchBranchManagersMap([{ id: branchId, manager_user_id: managerUserId }])
  return managers.get(branchId) ?? null
}
