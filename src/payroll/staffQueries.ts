import { queryOptions, useQuery } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import type { NamesById } from '#/core/query/referenceData'
import { APPLICANTS, scopeActiveStaff } from '#/core/session/staffScope'
import { tellApart } from '#/core/tellApart'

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

const phonesQuery = queryOptions({
  queryKey: ['salary-staff', 'phones'] as const,
  queryFn: async () => (await backendClient.from('profiles').select('user_id, telefon').throwOnError()).data,
})

/** For a choice of whom money goes to: people whose labels are equal also bear their phones. Only those who lead see it. */
export function usePayeeChoices<Payee extends { value: string; label: string }>(people: readonly Payee[]) {
  const { data } = useQuery(phonesQuery)
  const phones = new Map(data?.map(({ user_id, telefon }) => [user_id, telefon]))
  return tellApart(people, ({ value }) => phones.get(value))
}

/** The same for cards: the names by account. */
export function usePayeeNames(people: readonly { user_id: string; ism: string }[]): NamesById {
  const choices = usePayeeChoices(people.map(({ user_id, ism }) => ({ value: user_id, label: ism })))
  return new Map(choices.map(({ value, label }) => [value, label]))
}
