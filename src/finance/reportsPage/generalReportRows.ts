import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { DateRange } from '#/core/days'
import { dayBounds } from '#/core/tashkent'
import { fetchListedExpenses, fetchOpenBranches, fetchSales, fetchSupplierRows, fetchSuppliers } from '../periodRows'

export type GeneralReportRows = Awaited<ReturnType<typeof fetchGeneralReport>>

const pages = { pageSize: 1000 }

/** Sales and expenses are those of the branch, all others those of the whole pharmacy. */
export async function fetchGeneralReport(period: DateRange, branchId?: string) {
  const ofBranch = { ...period, branchIds: branchId ? [branchId] : [] }
  const [sales, expenses, supplierRows, attendance, profiles, suppliers, branches] = await Promise.all([
    fetchSales(ofBranch),
    fetchListedExpenses(ofBranch),
    fetchSupplierRows(period),
    fetchAttendance(period),
    fetchProfiles(),
    fetchSuppliers(),
    fetchOpenBranches(),
  ])
  const staff = profiles.filter(({ archived_at, role }) => !archived_at && role !== 'direktor')
  return { sales, expenses, supplierRows, attendance, staff, suppliers, branches }
}

function fetchAttendance({ from, to }: DateRange) {
  const bounds = dayBounds(from, to)
  const checkIns = () =>
    backendClient
      .from('attendance')
      .select('user_id, keldim_vaqt, ketdim_vaqt, status')
      .gte('keldim_vaqt', bounds.from)
      .lte('keldim_vaqt', bounds.to)
  return fetchAllPages((first, last) => checkIns().order('keldim_vaqt').order('id').range(first, last), pages)
}

function fetchProfiles() {
  const ofBranches = () =>
    backendClient.from('profiles').select('user_id, ism, branch_id, role, archived_at, work_start_time').not('branch_id', 'is', null)
  return fetchAllPages((first, last) => ofBranches().order('ism').order('id').range(first, last), pages)
}
