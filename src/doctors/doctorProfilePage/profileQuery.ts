import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'

const newestFirst = { ascending: false }

/** Everything about one doctor; `doctor` is null when there is none that the user may see. */
async function loadDoctorProfile(id: string) {
  const doctors = backendClient.from('doctors').select('id, ism, telefon, ixtisoslik, izoh, branch_id, archived_at, branches(nom)')
  const products = backendClient
    .from('doctor_products')
    .select('id, product_name, product_id, bonus_per_unit, target_quantity, is_active, transaction_date')
  const commitments = backendClient
    .from('doctor_bonus_commitments')
    .select('id, doctor_id, branch_id, amount, transaction_date, izoh, status, is_deleted, created_at')
  const [doctor, productRows, payments, commitmentRows] = await Promise.all([
    doctors.eq('id', id).maybeSingle().throwOnError(),
    products.eq('doctor_id', id).order('transaction_date', newestFirst).order('id').throwOnError(),
    fetchAllPages((from, to) =>
      backendClient
        .from('doctor_bonus_payments')
        .select('id, amount, sales_count, sana, transaction_date, izoh, type, commitment_id')
        .eq('doctor_id', id)
        .eq('is_deleted', false)
        .order('transaction_date', newestFirst)
        .order('created_at', newestFirst)
        .order('id')
        .range(from, to),
    ),
    commitments
      .eq('doctor_id', id)
      .eq('is_deleted', false)
      .order('transaction_date', newestFirst)
      .order('created_at', newestFirst)
      .throwOnError(),
  ])
  return {
    doctor: doctor.data && { ...doctor.data, branch_nom: doctor.data.branches?.nom ?? null },
    products: productRows.data,
    payments,
    commitments: commitmentRows.data,
  }
}

/** Read at every visit and after each change. */
export const doctorProfileQuery = (id: string) =>
  queryOptions({ queryKey: ['doctorProfile', id], queryFn: () => loadDoctorProfile(id), staleTime: 0, gcTime: 0 })

export type DoctorProfile = Awaited<ReturnType<typeof loadDoctorProfile>>
export type Doctor = NonNullable<DoctorProfile['doctor']>
export type DoctorProduct = DoctorProfile['products'][number]
export type DoctorBonusPayment = DoctorProfile['payments'][number]
export type DoctorBonusCommitment = DoctorProfile['commitments'][number]
