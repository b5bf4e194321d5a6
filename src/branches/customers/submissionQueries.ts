/*
 * Reads customers' messages, and the branches and staff they concern. The reads of messages begin
 * their keys with SUBMISSIONS_KEY, so invalidating that one key after a write renews lists, counts
 * and ratings together; the staff list has a key of its own. Counts, ratings and the messages
 * about employees go through fetchAllPages, while the list of one kind is a single capped read.
 * With staleTime 0 the data is stale at once, so a page that mounts again asks again.
 */
import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { fetchAllPages } from '#/core/backend/requests'
import type { CustomerSubmission, SubmissionKind } from './customerRelations'

/** Of everything that is read of customers' messages; the branch follows. */
export const SUBMISSIONS_KEY = 'customer-submissions'

/**
 * Limits the list of one kind to its newest messages. The unread counts are taken from all rows,
 * so they can exceed what the list shows.
 */
const SHOWN_AT_MOST = 300

export const submissionsQuery = (branchId: string, kind: SubmissionKind) =>
  queryOptions({
    queryKey: [SUBMISSIONS_KEY, branchId, kind],
    queryFn: async (): Promise<CustomerSubmission[]> => {
      const own = backendClient.from('customer_submissions').select('*').eq('branch_id', branchId).eq('kind', kind)
      const { data } = await own.order('created_at', { ascending: false }).limit(SHOWN_AT_MOST).throwOnError()
      return data
    },
    staleTime: 0,
  })

export type UnreadCounts = { complaints: number; feedback: number; medicine: number; employees: number }

/** What names an employee counts for its kind and for the employees. */
export const unreadCountsQuery = (branchId: string) =>
  queryOptions({
    queryKey: [SUBMISSIONS_KEY, branchId, 'unread'],
    queryFn: async ({ signal }): Promise<UnreadCounts> => {
      const unread = await fetchAllPages(
        (first, last) => {
          const rows = backendClient.from('customer_submissions').select('kind, target_employee_id').eq('branch_id', branchId)
          // Pages are cut by position, so they need a fixed order; without it a row could appear
          // on two pages or on none. The signal stops the request when the query is cancelled.
          return rows.eq('is_read', false).order('id').range(first, last).abortSignal(signal)
        },
        { signal },
      )
      // One unread complaint that names an employee adds 1 to complaints and 1 to employees, so
      // the four numbers do not add up to a total of messages.
      const countOf = (kind: SubmissionKind) => unread.filter((row) => row.kind === kind).length
      return {
        complaints: countOf('complaint'),
        feedback: countOf('feedback'),
        medicine: countOf('medicine_request'),
        employees: unread.filter((row) => row.target_employee_id).length,
      }
    },
    staleTime: 0,
  })

/** The branches that customers can write to, with the messages that nobody has read. A manager has his own alone. */
export const customerBranchesQuery = (ownBranchId: string | null | undefined, isDirector: boolean) =>
  queryOptions({
    queryKey: [SUBMISSIONS_KEY, 'branches', isDirector ? 'all' : ownBranchId],
    // The reads run side by side and are joined in memory; if one fails, the whole query fails.
    // The key differs between a director and each manager's branch, so their lists are cached
    // apart.
    queryFn: async ({ signal }) => {
      const open = backendClient.from('branches').select('id, nom, image_url').eq('is_active', true).is('archived_at', null).order('nom')
      const [branches, infos, unread] = await Promise.all([
        open.throwOnError(),
        backendClient.from('branch_public_info').select('branch_id, address').throwOnError(),
        fetchAllPages(
          (first, last) => {
            const rows = backendClient.from('customer_submissions').select('branch_id').eq('is_read', false)
            return rows.order('id').range(first, last).abortSignal(signal)
          },
          { signal },
        ),
      ])
      // A manager without a branch gets an empty list, because no id equals null. A branch without
      // public info stays in the list with a null address.
      return branches.data
        .filter(({ id }) => isDirector || id === ownBranchId)
        .map((branch) => ({
          ...branch,
          address: infos.data.find((info) => info.branch_id === branch.id)?.address ?? null,
          unread: unread.filter((row) => row.branch_id === branch.id).length,
        }))
    },
    staleTime: 0,
  })

export type BranchStaffEntry = { user_id: string; ism: string; lavozim: string; avatar_url: string | null }

export const branchStaffQuery = (branchId: string) =>
  queryOptions({
    queryKey: ['customer-branch-staff', branchId],
    queryFn: async (): Promise<BranchStaffEntry[]> => {
      const columns = 'user_id, ism, role, avatar_url'
      // Archived people are left out. The order by ism matters beyond display: rateStaff keeps it
      // among employees with equal averages.
      const staff = backendClient.from('profiles').select(columns).eq('branch_id', branchId).is('archived_at', null)
      const { data } = await staff.order('ism').throwOnError()
      // Who has never signed in has no account, and customers cannot name him.
      return data.flatMap(({ user_id, ism, role, avatar_url }) => (user_id ? [{ user_id, ism, lavozim: role, avatar_url }] : []))
    },
    staleTime: 0,
  })

export const employeeSubmissionsQuery = (branchId: string) =>
  queryOptions({
    queryKey: [SUBMISSIONS_KEY, branchId, 'employees'],
    queryFn: ({ signal }) =>
      fetchAllPages<CustomerSubmission>(
        (first, last) => {
          const named = backendClient
            .from('customer_submissions')
            .select('*')
            .eq('branch_id', branchId)
            .not('target_employee_id', 'is', null)
          // Two messages can carry the same created_at, so id settles their order and keeps the
          // page borders fixed.
          return named.order('created_at', { ascending: false }).order('id').range(first, last).abortSignal(signal)
        },
        { signal },
      ),
    staleTime: 0,
  })

export const serviceRatingsQuery = (branchId: string) =>
  queryOptions({
    queryKey: [SUBMISSIONS_KEY, branchId, 'ratings'],
    queryFn: async ({ signal }): Promise<number[]> => {
      const rows = await fetchAllPages(
        (first, last) => {
          const rated = backendClient.from('customer_submissions').select('rating').eq('branch_id', branchId).not('rating', 'is', null)
          return rated.order('id').range(first, last).abortSignal(signal)
        },
        { signal },
      )
      // The backend has already left out the rows without a rating; flatMap also narrows the type
      // to plain numbers.
      return rows.flatMap(({ rating }) => rating ?? [])
    },
    staleTime: 0,
  })
