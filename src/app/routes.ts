import type { Role } from '#/core/session/roles'

/**
 * Every address of the application. A page is named like its file; as long as that file does not exist the route stays
 * out of the running table.
 */
export type AppRoute = { path: string; roles: readonly Role[]; page: string }

export const all: readonly Role[] = ['direktor', 'menejer', 'xodim']
export const leaders: readonly Role[] = ['direktor', 'menejer']
export const director: readonly Role[] = ['direktor']

/** Inside the main layout, for signed-in users with one of the roles. */
export const signedInRoutes: readonly AppRoute[] = [
  { path: '/muammolar', roles: leaders, page: 'MuammolarPage' },
  { path: '/admin', roles: director, page: 'AdminDashboard' },
  { path: '/manager', roles: ['menejer'], page: 'ManagerDashboard' },
  { path: '/dashboard', roles: ['xodim'], page: 'EmployeeDashboard' },
  { path: '/attendance', roles: all, page: 'AttendancePage' },
  { path: '/sales', roles: all, page: 'SalesPage' },
  { path: '/sales-history', roles: director, page: 'SalesEditPage' },
  { path: '/expenses', roles: all, page: 'ExpensesPage' },
  { path: '/suppliers', roles: leaders, page: 'SuppliersPage' },
  { path: '/users', roles: director, page: 'UsersPage' },
  { path: '/managers', roles: director, page: 'ManagersControlPage' },
  { path: '/branches', roles: director, page: 'BranchesPage' },
  { path: '/branches/:id/profile', roles: director, page: 'BranchProfilePage' },
  { path: '/leave', roles: leaders, page: 'LeavePage' },
  { path: '/reports', roles: director, page: 'ReportsPage' },
  { path: '/my-salary', roles: all, page: 'MySalaryPage' },
  { path: '/salary', roles: leaders, page: 'SalaryPage' },
  { path: '/staff-monitor', roles: director, page: 'StaffMonitorPage' },
  { path: '/bildirishnomalar', roles: all, page: 'NotificationsPage' },
  { path: '/bildirishnomalar/:id', roles: all, page: 'NotificationDetailPage' },
  { path: '/settings', roles: director, page: 'SettingsPage' },
  { path: '/printer', roles: leaders, page: 'PrinterPage' },
  { path: '/about', roles: all, page: 'AppAboutPage' },
  { path: '/employee-map', roles: leaders, page: 'EmployeeMapPage' },
  { path: '/client-debts', roles: all, page: 'ClientDebtsPage' },
  { path: '/inventory', roles: leaders, page: 'InventoryPage' },
  { path: '/backup', roles: director, page: 'VolmiraBackupPage' },
  { path: '/chat', roles: all, page: 'ChatPage' },
  { path: '/requests', roles: all, page: 'RequestsPage' },
  { path: '/employee/:id', roles: leaders, page: 'EmployeeProfilePage' },
  { path: '/doctors', roles: leaders, page: 'DoctorsPage' },
  { path: '/doctors/analytics', roles: leaders, page: 'DoctorAnalyticsPage' },
  { path: '/doctors/:id', roles: leaders, page: 'DoctorProfilePage' },
  { path: '/branch-assets', roles: leaders, page: 'BranchAssetsPage' },
  { path: '/daily-report', roles: leaders, page: 'DailyReportPage' },
  { path: '/money-flow', roles: director, page: 'MoneyFlowPage' },
  { path: '/transfers', roles: leaders, page: 'TransfersPage' },
  { path: '/contracts', roles: all, page: 'ContractsPage' },
  { path: '/employee/contracts', roles: all, page: 'ContractsPage' },
  { path: '/deleted-transactions', roles: director, page: 'DeletedTransactionsPage' },
  { path: '/motivation', roles: leaders, page: 'MotivationPage' },
  { path: '/motivation/archive', roles: leaders, page: 'MotivArchivePage' },
  { path: '/motivation/employee', roles: ['xodim', 'menejer'], page: 'EmployeeMotivationPage' },
  { path: '/motivation/:id', roles: leaders, page: 'MotivationCampaignDetailPage' },
  { path: '/payment-analytics/:type', roles: leaders, page: 'PaymentTypeAnalyticsPage' },
  { path: '/cash-collections', roles: all, page: 'CashCollectionsPage' },
  { path: '/srog', roles: all, page: 'SrogPage' },
  { path: '/my-debts', roles: ['xodim', 'menejer'], page: 'MyDebtsPage' },
  { path: '/employee-debts', roles: leaders, page: 'DebtsManagementPage' },
  { path: '/finance-dashboard', roles: director, page: 'FinanceDashboardPage' },
  { path: '/archive', roles: director, page: 'ArchivePage' },
  { path: '/customer-relations', roles: leaders, page: 'CustomerRelationsPage' },
  { path: '/customer-relations/:branchId', roles: leaders, page: 'BranchHubPage' },
  { path: '/customer-relations/:branchId/:section', roles: leaders, page: 'BranchHubPage' },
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
