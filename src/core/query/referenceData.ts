import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { Database } from '#/core/backend/database'
import { newProfile } from '#/core/session/profile'
import { tellApart } from '#/core/tellApart'
import { queryClient } from './queryClient'
import { queryKeys } from './queryKeys'

type Tables = Database['public']['Tables']

export type BranchLite = Pick<
  Tables['branches']['Row'],
  'id' | 'nom' | 'is_active' | 'manager_user_id' | 'archived_at' | 'work_start' | 'work_end'
>
export type ProfileLite = Pick<
  Tables['profiles']['Row'],
  'id' | 'user_id' | 'ism' | 'role' | 'branch_id' | 'avatar_url' | 'status' | 'employee_status' | 'archived_at'
>

/** As every branch begins. */
export const newBranch = {
  id: '',
  nom: '',
  is_active: true,
  manager_user_id: null,
  archived_at: null,
  work_start: '09:00:00',
  work_end: '18:00:00',
} satisfies BranchLite

export const branchesQuery = queryOptions({
  queryKey: queryKeys.branches(),
  queryFn: async (): Promise<BranchLite[]> => {
    const columns = 'id, nom, is_active, manager_user_id, archived_at, work_start, work_end'
    const { data } = await backendClient.from('branches').select(columns).order('nom').throwOnError()
    return data
  },
  meta: { newRow: newBranch },
})

export const profilesLiteQuery = queryOptions({
  queryKey: queryKeys.profilesLite(),
  queryFn: async (): Promise<ProfileLite[]> => {
    const columns = 'id, user_id, ism, role, branch_id, avatar_url, status, employee_status, archived_at'
    const { data } = await backendClient.from('profiles').select(columns).order('ism').throwOnError()
    return data
  },
  meta: { newRow: { ...newProfile, archived_at: null } satisfies ProfileLite },
})

export function activeBranches(branches: BranchLite[]): BranchLite[] {
  return branches.filter((branch) => branch.is_active !== false && !branch.archived_at)
}

export function currentProfiles(profiles: ProfileLite[]): ProfileLite[] {
  return profiles.filter((profile) => !profile.archived_at && profile.employee_status !== 'deleted')
}

/** The branches by name. The cache holds all of them, so callers with and without the archived ones share one read. */
export function useBranches({ includeInactive = false } = {}) {
  return useQuery({ ...branchesQuery, select: includeInactive ? undefined : activeBranches })
}

/** For words that no screen makes. Nothing where the branches cannot be read. */
export async function readBranchName(id: string | null | undefined): Promise<string | undefined> {
  const branches = await queryClient.ensureQueryData(branchesQuery).catch(() => queryClient.getQueryData(branchesQuery.queryKey))
  return branches?.find((branch) => branch.id === id)?.nom
}

/** For a filter by branch; the first choice is for all of them. */
export const branchChoices = (branches: readonly Pick<BranchLite, 'id' | 'nom'>[], all = 'all') => [
  { value: all, label: 'Barcha filiallar' },
  ...branches.map(({ id, nom }) => ({ value: id, label: nom })),
]

/** The staff by name, with what a list or a picker shows. */
export function useProfilesLite({ includeArchived = false } = {}) {
  return useQuery({ ...profilesLiteQuery, select: includeArchived ? undefined : currentProfiles })
}

export type NamesById = ReadonlyMap<string, string>

const noNames: NamesById = new Map()
// Who has not signed in yet has no account, and no records.
const namesOfStaff = (profiles: ProfileLite[]): NamesById => new Map(profiles.map((profile) => [profile.user_id ?? '', profile.ism]))
const namesOfBranches = (branches: BranchLite[]): NamesById => new Map(branches.map((branch) => [branch.id, branch.nom]))

/** Who entered a record, by account; also those who have left. */
export const useStaffNames = (): NamesById => useQuery({ ...profilesLiteQuery, select: namesOfStaff }).data ?? noNames

/** The branch of a record, also a closed one. */
export const useBranchNames = (): NamesById => useQuery({ ...branchesQuery, select: namesOfBranches }).data ?? noNames

/** For a choice of people; namesakes bear their branches. */
export function useStaffChoices<Person extends Pick<ProfileLite, 'user_id' | 'ism' | 'branch_id'>>(people: readonly Person[]) {
  const branchNames = useBranchNames()
  // Who has not signed in yet has no account, and no records.
  const options = people.flatMap((person) => (person.user_id ? [{ ...person, value: person.user_id, label: person.ism }] : []))
  return tellApart(options, ({ branch_id }) => branchNames.get(branch_id ?? ''))
}
