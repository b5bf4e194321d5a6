import { queryOptions } from '@tanstack/react-query'
import { firstArrivals } from '#/attendance/attendanceStatus'
import { fetchStaffTerms } from '#/attendance/staffTerms'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import { addDays, type DateRange, todayYmd } from '#/core/days'
import { sumMoney } from '#/core/money'
import { queryKeys } from '#/core/query/queryKeys'
import { readStaffPay } from '#/core/session/staffPay'
import { dayBounds } from '#/core/tashkent'
import { fetchReportRows } from '#/finance/periodRows'
import { REGISTER_COLUMNS } from '#/sales/saleFields'
import { fetchBranchManager } from '#/staff/branchManagers'
import { fetchSupplierTxTotals } from '#/suppliers/supplierTxTotals'
import type { Branch } from '../branchCards'
import { periodMoments } from '../reserve/reservePeriod'

const FRESH_MS = 30_000
const STAFF_FRESH_MS = 60_000

export const branchProfileQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-profile', id],
    queryFn: async (): Promise<Branch | null> =>
      (await backendClient.from('branches').select('*').eq('id', id).maybeSingle().throwOnError()).data,
    staleTime: FRESH_MS,
  })

export const branchManagerQuery = ({ id, manager_user_id }: Branch) =>
  queryOptions({
    queryKey: ['branch-manager', id, manager_user_id],
    queryFn: async () => {
      const manager = await fetchBranchManager(id, manager_user_id)
      const resolved = manager && { user_id: manager.user_id, ism: manager.ism, derived: manager.derived }
      console.debug('[BranchProfile] manager resolved', { branchId: id, manager_user_id, resolved })
      return manager
    },
    staleTime: FRESH_MS,
  })

/** A branch whose reserve was never started has none. */
export const branchReserveQuery = (id: string) =>
  queryOptions({
    queryKey: queryKeys.branchAsset(id),
    queryFn: async () => {
      const reserve = backendClient.from('branch_assets').select('initial_amount, current_balance').eq('branch_id', id)
      return (await reserve.maybeSingle().throwOnError()).data ?? { initial_amount: 0, current_balance: 0 }
    },
    staleTime: FRESH_MS,
  })

export const branchSalesQuery = (id: string, { from, to }: DateRange) =>
  queryOptions({
    queryKey: ['branch-sales', id, from, to],
    queryFn: ({ signal }) =>
      fetchAllPages(
        (first, last) => {
          const own = backendClient.from('sales').select(`id, sana, created_at, ${REGISTER_COLUMNS}, user_id`).eq('branch_id', id)
          const ofDays = own.eq('is_deleted', false).gte('sana', from).lte('sana', to)
          return ofDays.order('sana').order('id').range(first, last).abortSignal(signal)
        },
        { signal },
      ),
    staleTime: FRESH_MS,
  })

/** All that its profit is made from. */
export const branchReportQuery = (id: string, { from, to }: DateRange) =>
  queryOptions({
    queryKey: ['branch-report', id, from, to],
    queryFn: () => fetchReportRows({ from, to, branchIds: [id] }),
    staleTime: FRESH_MS,
  })

/** Only what was approved has moved. */
export const branchTransfersQuery = (id: string, days: DateRange) =>
  queryOptions({
    queryKey: ['branch-transfers', id, days.from, days.to],
    queryFn: ({ signal }) => {
      const { from, to } = periodMoments(days)
      return fetchAllPages(
        (first, last) => {
          const own = backendClient.from('branch_asset_logs').select('type, amount').eq('branch_id', id).eq('is_deleted', false)
          const approved = own.in('type', ['transfer_in', 'transfer_out']).eq('transfer_status', 'approved')
          const moved = approved.gte('created_at', from).lte('created_at', to)
          return moved.order('created_at').order('id').range(first, last).abortSignal(signal)
        },
        { signal },
      )
    },
    staleTime: FRESH_MS,
  })

export const branchSuppliersQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-suppliers', id],
    queryFn: async () => {
      const own = backendClient.from('suppliers').select('id, is_deleted').eq('branch_id', id).is('archived_at', null)
      return (await own.throwOnError()).data
    },
  })

export const branchSupplierTxQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-supplier-tx', id],
    queryFn: ({ signal }) =>
      fetchAllPages(
        (first, last) => {
          // Most distributors serve every branch, so their names come with the entries.
          const columns = 'id, supplier_id, miqdor, tur, created_at, suppliers(id, nom, initial_debt, supplier_type)'
          const own = backendClient.from('supplier_transactions').select(columns).eq('branch_id', id)
          const newest = own.eq('is_deleted', false).order('created_at', { ascending: false }).order('id')
          return newest.range(first, last).abortSignal(signal)
        },
        { signal },
      ),
    staleTime: FRESH_MS,
  })

export const supplierTotalsQuery = queryOptions({
  queryKey: queryKeys.supplierBalances(),
  queryFn: fetchSupplierTxTotals,
  staleTime: FRESH_MS,
})

export const branchEmployeesQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-employees', id],
    queryFn: async () => {
      const own = backendClient.from('profiles').select('id, user_id, ism, avatar_url, role').eq('branch_id', id).eq('status', 'approved')
      const [{ data }, pays] = await Promise.all([own.throwOnError(), readStaffPay()])
      const debts = await readOpenDebts(data.flatMap(({ user_id }) => user_id ?? []))
      return data.map((person) => ({
        ...person,
        pay: pays.get(person.id),
        debt: sumMoney(debts.filter(({ user_id }) => user_id === person.user_id).map(({ qoldiq }) => qoldiq)),
      }))
    },
    staleTime: STAFF_FRESH_MS,
  })

/** What was lent to staff and not paid back, with what they owed when they came. */
const readOpenDebts = (userIds: string[]) =>
  fetchAllPages((first, last) => {
    const loans = backendClient.from('employee_loans').select('user_id, qoldiq').in('user_id', userIds)
    return loans.eq('is_deleted', false).gt('qoldiq', 0).order('id').range(first, last)
  })

const ATTENDANCE_DAYS = 30

export const branchAttendanceQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-attendance', id],
    queryFn: async ({ signal }) => {
      const today = todayYmd()
      const days = { from: addDays(today, -ATTENDANCE_DAYS), to: today }
      const since = dayBounds(days.from, today).from
      const [sessions, termsOf] = await Promise.all([
        fetchAllPages(
          (first, last) => {
            const own = backendClient.from('attendance').select('id, user_id, keldim_vaqt').eq('branch_id', id).gte('keldim_vaqt', since)
            return own.order('keldim_vaqt').order('id').range(first, last).abortSignal(signal)
          },
          { signal },
        ),
        fetchStaffTerms(days),
      ])
      return firstArrivals(sessions, termsOf)
    },
    staleTime: STAFF_FRESH_MS,
  })

export const branchEventsQuery = (id: string) =>
  queryOptions({
    queryKey: ['branch-events', id],
    queryFn: async () => {
      const own = backendClient.from('branch_events').select('*').eq('branch_id', id)
      return (await own.order('created_at', { ascending: false }).limit(100).throwOnError()).data
    },
    staleTime: FRESH_MS,
  })
