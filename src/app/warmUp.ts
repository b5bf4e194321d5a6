import { afterFigures } from '#/core/lateCode'
import { queryClient } from '#/core/query/queryClient'
import { branchesQuery, profilesLiteQuery } from '#/core/query/referenceData'
import { type Role, toRole } from '#/core/session/roles'
import { preloadPage } from './pages'
import { DIRECTOR_ONLY, LEADERS } from './routes'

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

/** What the areas' pages show first, read ahead for the roles that open them: one line each, by alphabet. */
const PAGE_READS: { roles: readonly Role[]; read: () => Promise<void> }[] = [
  { roles: DIRECTOR_ONLY, read: async () => queryClient.prefetchQuery((await import('#/branches/branchCards')).branchCardsQuery) },
  { roles: DIRECTOR_ONLY, read: async () => queryClient.prefetchQuery((await import('#/staff/staffDirectory')).usersPageQuery) },
  { roles: LEADERS, read: async () => queryClient.prefetchQuery((await import('#/suppliers/suppliersFullQuery')).suppliersFullQuery) },
]

/** What most screens need. A read that fails only leaves its place in the cache empty. */
export function prefetchReferenceData(role: string, signedOut: AbortSignal): void {
  if (signedOut.aborted) return
  void queryClient.prefetchQuery(branchesQuery)
  void queryClient.prefetchQuery(profilesLiteQuery)
  for (const { roles, read } of PAGE_READS) if (roles.includes(toRole(role))) read().catch(() => {})
}

/** Loads the pages one by one, each in its own idle moment. */
export function warmUpPages(role: string, signedOut: AbortSignal): void {
  const pages = [...(ROLE_WARMUP_PAGES[role] ?? [])]
  function loadNext() {
    const page = pages.shift()
    if (!page || signedOut.aborted) return
    preloadPage(page)
      .catch(() => {})
      .finally(() => afterFigures(loadNext))
  }
  loadNext()
}
