import { type QueryClient, queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { queryKeys, refreshHeads } from '#/core/query/queryKeys'
import { readStaffPay } from '#/core/session/staffPay'

const COLUMNS = '*, branches:branch_id(nom)' as const

/** Read after the people, so that it is there for each of them: the form writes back what stands here. */
async function withPay<Person extends { id: string }>(people: Person[]) {
  const pays = await readStaffPay()
  return people.flatMap((person) => {
    const pay = pays.get(person.id)
    return pay ? [{ ...person, ...pay }] : []
  })
}

/** Everybody with an account who has not left, also those whom the director has locked out: he must find them to let them in again. */
export async function fetchUsersPageProfiles() {
  const accounts = backendClient.from('profiles').select(COLUMNS).in('status', ['approved', 'blocked', 'disabled'])
  return withPay((await accounts.is('archived_at', null).order('ism').throwOnError()).data)
}

export type StaffMember = Awaited<ReturnType<typeof fetchUsersPageProfiles>>[number]

export const usersPageQuery = queryOptions({ queryKey: queryKeys.usersPage(), queryFn: fetchUsersPageProfiles })

export async function fetchStoredMember(id: string): Promise<StaffMember> {
  const { data } = await backendClient.from('profiles').select(COLUMNS).eq('id', id).single().throwOnError()
  const [member] = await withPay([data])
  if (!member) throw new Error(`No wage of ${id}`)
  return member
}

/** The list may be half an hour old: an editor starts from what is stored now. */
export const storedMemberQuery = (id: string) =>
  queryOptions({ queryKey: ['storedMember', id], queryFn: () => fetchStoredMember(id), staleTime: 0, gcTime: 0 })

/** After every change of a person or a branch: these lists would count as fresh for half an hour. Papers bear a director's name. */
export async function refreshStaffLists(client: QueryClient): Promise<void> {
  await Promise.all([refreshHeads(client, 'profilesLite', 'branches'), client.invalidateQueries({ queryKey: ['volmira', 'pharmacy'] })])
}
