import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { queryClient } from '#/core/query/queryClient'
import { branchesQuery } from '#/core/query/referenceData'
import { isApplicant } from '#/core/session/staffScope'
import { dayBounds } from '#/core/tashkent'
import { fetchAvgUstama } from '#/sales/useAvgUstama'
import { fetchReportRows, fetchSupplierRows, fetchSuppliers } from '../periodRows'

export type GeneralReportRows = Awaited<ReturnType<typeof fetchGeneralReport>>

const pages = { pageSize: 1000 }

/** `own` is of the branch, all others are of the whole pharmacy. */
export async function fetchGeneralReport(period: DateRange, branchId?: string) {
  const [own, ustama, supplierRows, attendance, profiles, termsOf, suppliers, branches] = await Promise.all([
    fetchReportRows({ ...period, branchIds: branchId ? [branchId] : [] }),
    fetchAvgUstama(period.from, period.to, branchId),
    fetchSupplierRows(period),
    fetchAttendance(period),
    fetchProfiles(),
    fetchStaffTerms(period),
    fetchSuppliers(),
    queryClient.fetchQuery(branchesQuery),
  ])
  const staff = profiles
    .filter(({ archived_at, role, status }) => !archived_at && role !== 'direktor' && !isApplicant(status))
    .map((person) => ({ ...person, terms: termsOf(person) }))
  return { own, ustama, supplierRows, attendance, staff, suppliers, branches }
}

function fetchAttendance({ from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const checkIns = () =>
    backendClient
      .from('attendance')
      .select('id, user_id, branch_id, keldim_vaqt, ketdim_vaqt, status')
      .gte('keldim_vaqt', bounds.from)
      .lte('keldim_vaqt', bounds.to)
  return fetchAllPages((first, last) => checkIns().order('keldim_vaqt').order('id').range(first, last), pages)
}

function fetchProfiles() {
  const columns = 'user_id, ism, branch_id, role, status, archived_at'
  const ofBranches = () => backendClient.from('profiles').select(columns).not('branch_id', 'is', null)
  return fetchAllPages((first, last) => ofBranches().order('ism').order('id').range(first, last), pages)
}
