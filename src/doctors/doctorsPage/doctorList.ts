import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { changesOf, correctRow } from '#/core/backend/correctRow'
import { fetchAllPages, readInGroups } from '#/core/backend/requests'
import type { Attempt } from '#/core/backend/storeOnce'
import { groupBy } from '#/core/groupBy'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { searchFor } from '#/core/textSearch'
import { storeNew } from '../entry/storeNew'

/** The doctors of the programme, the newest first; a manager sees those of his branch. Read at every visit. */
export const doctorListQuery = queryOptions({
  queryKey: queryKeys.doctors(),
  queryFn: async () => {
    const rows = await fetchAllPages((from, to) =>
      backendClient
        .from('doctors')
        .select('id, ism, telefon, ixtisoslik, izoh, branch_id, is_active, is_deleted, branches(nom)')
        .eq('is_deleted', false)
        .is('archived_at', null)
        .order('created_at', { ascending: false })
        .order('id')
        .range(from, to),
    )
    return rows.map(({ branches, ...doctor }) => ({ ...doctor, branch_nom: branches?.nom ?? null }))
  },
  staleTime: 0,
})

export type ListedDoctor = Awaited<ReturnType<NonNullable<typeof doctorListQuery.queryFn>>>[number]

/** What doctors were promised and have not got yet, by doctor. Not kept on the device: it is money. */
export const unpaidBonusQuery = (doctorIds: readonly string[]) =>
  queryOptions({
    queryKey: ['unpaidDoctorBonus', doctorIds],
    queryFn: async (): Promise<ReadonlyMap<string | null, number>> => {
      const sales = (await readInGroups(doctorIds, readUnpaid)).flat()
      const byDoctor = groupBy(sales, ({ doctor_id }) => doctor_id)
      return new Map([...byDoctor].map(([id, sales]) => [id, sumMoney(sales.map(({ bonus_amount }) => bonus_amount))]))
    },
    staleTime: 0,
  })

const readUnpaid = (doctorIds: readonly string[]) =>
  fetchAllPages((from, to) =>
    backendClient
      .from('doctor_sales')
      .select('doctor_id, bonus_amount')
      .in('doctor_id', doctorIds)
      .eq('payment_status', 'pending')
      .order('id')
      .range(from, to),
  )

export function findDoctors(doctors: readonly ListedDoctor[], search: string): ListedDoctor[] {
  const isFound = searchFor(search)
  return doctors.filter(({ ism, telefon, ixtisoslik }) => isFound(ism, telefon, ixtisoslik))
}

export type DoctorForm = { ism: string; telefon: string; ixtisoslik: string; izoh: string; branch_id: string }

/** The first mistake, or ''. */
export function checkDoctor({ ism, branch_id }: DoctorForm): string {
  if (!ism.trim()) return 'Shifokor ismini kiriting'
  return branch_id ? '' : 'Filialni tanlang'
}

const toRow = ({ ism, telefon, ixtisoslik, izoh, branch_id }: DoctorForm) => ({
  ism: ism.trim(),
  telefon: telefon || null,
  ixtisoslik: ixtisoslik || null,
  izoh: izoh || null,
  branch_id,
})

export async function addDoctor(form: DoctorForm, userId: string | undefined, attempt: Attempt): Promise<void> {
  const row = { ...toRow(form), id: attempt.id, created_by: userId ?? null }
  const find = async () => (await backendClient.from('doctors').select('id').eq('id', attempt.id).maybeSingle().throwOnError()).data
  await storeNew(backendClient.from('doctors').insert(row).throwOnError(), find, attempt)
}

export const updateDoctor = (seen: ListedDoctor, form: DoctorForm): Promise<void> =>
  correctRow('doctors', { id: seen.id }, seen, changesOf(toRow(form), seen))
