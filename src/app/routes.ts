/*
 * Ties each address to its page and, for signed-in users, to the roles it is meant for.
 * `pages.tsx` looks up the page names among the files it has gathered, so a name here must equal a
 * file name and its export, or `findPage` throws. Two addresses may share a page, as `/contracts`
 * and `/employee/contracts` do; its component is registered once. The order of entries does not
 * decide between a fixed and a variable segment: React Router ranks `/doctors/analytics` above
 * `/doctors/:id`. The redirects carry no roles or page, just the address to go to.
 */
import type { Role } from '#/core/session/roles'

/** Every address of the application. A page is named like its file. */
type AppRoute = { path: string; roles: readonly Role[]; page: string }

/**
 * The type rejects a misspelt role but does not ask for completeness: a role added to `Role` and
 * forgotten here compiles, and stays out of every route that uses this list.
 */
export const ALL_ROLES: readonly Role[] = ['direktor', 'menejer', 'xodim']
/**
 * Shared by many routes, so a role added here opens them all at once, from `/muammolar` to the
 * sections of `/customer-relations`. A route that needs another mix writes its own list, as
 * `/manager` and `/my-debts` do, and is not touched by a change here.
 */
export const LEADERS: readonly Role[] = ['direktor', 'menejer']
/**
 * The roles are found by pattern, not by prefix. `/branches/7/profile` matches
 * `/branches/:id/profile` and gives this list, while `/branches/7` matches no entry and gives
 * `undefined`, although `/branches` has one. A new address below an existing one therefore needs
 * its own entry and its own roles.
 */
export const DIRECTOR_ONLY: readonly Role[] = ['direktor']

/** Inside the main layout, for signed-in users with one of the roles. */
export const signedInRoutes: readonly AppRoute[] = [
  { path: '/muammolar', roles: LEADERS, page: 'MuammolarPage' },
  { path: '/admin', roles: DIRECTOR_ONLY, page: 'AdminDashboard' },
  { path: '/manager', roles: ['menejer'], page: 'ManagerDashboard' },
  { path: '/dashboard', roles: ['xodim'], page: 'EmployeeDashboard' },
  { path: '/attendance', roles: ALL_ROLES, page: 'AttendancePage' },
  { path: '/sales', roles: ALL_ROLES, page: 'SalesPage' },
  { path: '/sales-history', roles: DIRECTOR_ONLY, page: 'SalesEditPage' },
  { path: '/expenses', roles: ALL_ROLES, page: 'ExpensesPage' },
  { path: '/suppliers', roles: LEADERS, page: 'SuppliersPage' },
  { path: '/users', roles: DIRECTOR_ONLY, page: 'UsersPage' },
  { path: '/managers', roles: DIRECTOR_ONLY, page: 'ManagersControlPage' },
  { path: '/branches', roles: DIRECTOR_ONLY, page: 'BranchesPage' },
  { path: '/branches/:id/profile', roles: DIRECTOR_ONLY, page: 'BranchProfilePage' },
  { path: '/leave', roles: LEADERS, page: 'LeavePage' },
  { path: '/reports', roles: DIRECTOR_ONLY, page: 'ReportsPage' },
  { path: '/my-salary', roles: ALL_ROLES, page: 'MySalaryPage' },
  { path: '/salary', roles: LEADERS, page: 'SalaryPage' },
  { path: '/staff-monitor', roles: DIRECTOR_ONLY, page: 'StaffMonitorPage' },
  { path: '/bildirishnomalar', roles: ALL_ROLES, page: 'NotificationsPage' },
  { path: '/bildirishnomalar/:id', roles: ALL_ROLES, page: 'NotificationDetailPage' },
  { path: '/settings', roles: DIRECTOR_ONLY, page: 'SettingsPage' },
  { path: '/printer', roles: LEADERS, page: 'PrinterPage' },
  { path: '/about', roles: ALL_ROLES, page: 'AppAboutPage' },
  { path: '/employee-map', roles: LEADERS, page: 'EmployeeMapPage' },
  { path: '/client-debts', roles: ALL_ROLES, page: 'ClientDebtsPage' },
  { path: '/inventory', roles: LEADERS, page: 'InventoryPage' },
  { path: '/backup', roles: DIRECTOR_ONLY, page: 'VolmiraBackupPage' },
  { path: '/chat', roles: ALL_ROLES, page: 'ChatPage' },
  { path: '/requests', roles: ALL_ROLES, page: 'RequestsPage' },
  { path: '/employee/:id', roles: LEADERS, page: 'EmployeeProfilePage' },
  { path: '/doctors', roles: LEADERS, page: 'DoctorsPage' },
  { path: '/doctors/analytics', roles: LEADERS, page: 'DoctorAnalyticsPage' },
  { path: '/doctors/:id', roles: LEADERS, page: 'DoctorProfilePage' },
  { path: '/branch-assets', roles: LEADERS, page: 'BranchAssetsPage' },
  { path: '/daily-report', roles: LEADERS, page: 'DailyReportPage' },
  { path: '/money-flow', roles: DIRECTOR_ONLY, page: 'MoneyFlowPage' },
  { path: '/transfers', roles: LEADERS, page: 'TransfersPage' },
  { path: '/contracts', roles: ALL_ROLES, page: 'ContractsPage' },
  { path: '/employee/contracts', roles: ALL_ROLES, page: 'ContractsPage' },
  { path: '/deleted-transactions', roles: DIRECTOR_ONLY, page: 'DeletedTransactionsPage' },
  { path: '/motivation', roles: LEADERS, page: 'MotivationPage' },
  { path: '/motivation/archive', roles: LEADERS, page: 'MotivArchivePage' },
  { path: '/motivation/employee', roles: ['xodim', 'menejer'], page: 'EmployeeMotivationPage' },
  { path: '/motivation/:id', roles: LEADERS, page: 'MotivationCampaignDetailPage' },
  { path: '/payment-analytics/:type', roles: LEADERS, page: 'PaymentTypeAnalyticsPage' },
  { path: '/cash-collections', roles: ALL_ROLES, page: 'CashCollectionsPage' },
  { path: '/srog', roles: ALL_ROLES, page: 'SrogPage' },
  { path: '/my-debts', roles: ['xodim', 'menejer'], page: 'MyDebtsPage' },
  { path: '/employee-debts', roles: LEADERS, page: 'DebtsManagementPage' },
  { path: '/finance-dashboard', roles: DIRECTOR_ONLY, page: 'FinanceDashboardPage' },
  { path: '/archive', roles: DIRECTOR_ONLY, page: 'ArchivePage' },
  { path: '/customer-relations', roles: LEADERS, page: 'CustomerRelationsPage' },
  { path: '/customer-relations/:branchId', roles: LEADERS, page: 'BranchHubPage' },
  { path: '/customer-relations/:branchId/:section', roles: LEADERS, page: 'BranchHubPage' },
]

/** Open to everybody, without the main layout. */
export const publicRoutes: readonly { path: string; page: string; signedOutOnly?: boolean }[] = [
  { path: '/login', page: 'Login', signedOutOnly: true },
  { path: '/register', page: 'Register', signedOutOnly: true },
  { path: '/receipt/:id', page: 'ReceiptVerifyPage' },
  { path: '/client/branch/:publicId', page: 'ClientBranchPage' },
]

/** Old addresses that links and installed phones may still carry. */
export const redirects: readonly { from: string; to: string }[] = [
  { from: '/signup', to: '/register' },
  { from: '/sales-calendar', to: '/branches' },
  { from: '/ai-analytics', to: '/' },
  { from: '/ai-reports', to: '/' },
  { from: '/ai-insights', to: '/' },
  { from: '/ai-recommendations', to: '/' },
]
