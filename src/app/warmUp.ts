import { queryOptions } from '@tanstack/react-query'
import { backendClient } from '#/core/backend/client'
import { scheduleIdle } from '#/core/idle'
import { queryClient } from '#/core/query/queryClient'
import { queryKeys } from '#/core/query/queryKeys'
import { branchesQuery, profilesLiteQuery } from '#/core/query/referenceData'
import { isDirector } from '#/core/session/roles'
import { preloadPage } from './pages'

/** The likely next pages of each role, the likeliest first. */
const ROLE_WARMUP_PAGES: Record<string, string[]> = {
  direktor: [
    'BranchesPage',
    'UsersPage',
    'SuppliersPage',
    'SalesPage',
    'ExpensesPage',
    'ReportsPage',
    'SalaryPage',
    'AttendancePage',
    'NotificationsPage',
  ],
  menejer: ['SalesPage', 'ExpensesPage', 'SuppliersPage', 'AttendancePage', 'NotificationsPage'],
  xodim: ['SalesPage', 'AttendancePage', 'MySalaryPage', 'NotificationsPage'],
}

// Two pages of the director bring the reader of their own list. A page that is not built is not found, and costs nothing.
const listPages = import.meta.glob<Record<string, () => Promise<unknown>>>(['../branches/BranchesPage.tsx', '../staff/UsersPage.tsx'])

const suppliersFullQuery = queryOptions({
  queryKey: queryKeys.suppliersFull(),
  queryFn: async () => {
    const suppliers = backendClient.from('suppliers').select('*').eq('is_deleted', false).is('archived_at', null)
    return (await suppliers.order('nom').throwOnError()).data
  },
})

async function prefetchPageList(page: string, reader: string, options: { queryKey: readonly unknown[]; staleTime?: number }) {
  const file = Object.keys(listPages).find((path) => path.endsWith(`/${page}.tsx`))
  const queryFn = file && (await listPages[file]?.())?.[reader]
  if (queryFn) await queryClient.prefetchQuery({ ...options, queryFn })
}

/** What most screens need. A read that fails only leaves its place in the cache empty. */
export function prefetchReferenceData(role: string, signedOut: AbortSignal): void {
  scheduleIdle(() => {
    if (signedOut.aborted) return
    void queryClient.prefetchQuery(branchesQuery)
    void queryClient.prefetchQuery(profilesLiteQuery)
    if (role !== 'xodim') void queryClient.prefetchQuery(suppliersFullQuery)
    if (!isDirector(role)) return
    prefetchPageList('BranchesPage', 'fetchBranchCards', { queryKey: queryKeys.branchCards(), staleTime: 45_000 }).catch(() => {})
    prefetchPageList('UsersPage', 'fetchUsersPageProfiles', { queryKey: queryKeys.usersPage() }).catch(() => {})
  })
}

/** Loads the pages one by one, each in its own idle moment. */
export function warmUpPages(role: string, signedOut: AbortSignal): void {
  const pages = [...(ROLE_WARMUP_PAGES[role] ?? [])]
  function loadNext() {
    const page = pages.shift()
    if (!page || signedOut.aborted) return
    preloadPage(page)
      .catch(() => {})
      .finally(() => scheduleIdle(loadNext, 4000))
  }
  scheduleIdle(loadNext, 5000)
}
