import type { QueryClient, QueryKey } from '@tanstack/react-query'

type Filters = Readonly<Record<string, unknown>>

/** Alone it names all reads under its head; what follows narrows it. */
const keysUnder =
  <Head extends string>(head: Head) =>
  (...rest: readonly unknown[]) =>
    [head, ...rest] as const

/**
 * The keys of all reads that more than one area makes or refreshes. The first element, the head, decides how long an answer
 * stays fresh. A key that only its own area knows stands beside its read.
 */
export const queryKeys = {
  profile: (userId: string) => ['profile', userId] as const,
  branches: () => ['branches'] as const,
  branchCards: () => ['branches', 'cards'] as const,
  profilesLite: (scope: string | null = 'all') => ['profilesLite', scope] as const,
  usersPage: () => ['profilesLite', 'usersPage'] as const,
  suppliersLite: () => ['suppliersLite'] as const,
  suppliersFull: () => ['suppliersFull'] as const,
  appSettings: () => ['appSettings'] as const,
  doctors: (scope: string | null = 'all') => ['doctors', scope] as const,
  sales: (filters: Filters | null = {}) => ['sales', filters] as const,
  expenses: (filters: Filters | null = {}) => ['expenses', filters] as const,
  supplierTx: (filters: Filters | null = {}) => ['supplierTx', filters] as const,
  supplierBalances: (scope?: string | null) => ['supplierBalances', scope ?? 'all'] as const,
  clientDebts: (filters: Filters | null = {}) => ['clientDebts', filters] as const,
  clientDebtLedger: (id: string) => ['clientDebtLedger', id] as const,
  attendance: (filters: Filters | null = {}) => ['attendance', filters] as const,
  dashboard: (name: string, params: Filters | null = {}) => ['dashboard', name, params] as const,
  motivation: (filters: Filters | null = {}) => ['motivation', filters] as const,
  assetDetails: (id: string, params: Filters | null = {}) => ['dashboard', 'assetDetails', id, params] as const,
  muammolar: (userId: string, view: string | null = 'summary', branch: string | null = 'all') =>
    ['dashboard', 'muammolar', userId, view, branch] as const,
  cashLedger: keysUnder('cash_ledger'),
  cashLedgerBalances: keysUnder('cash_ledger_balances'),
  customerReturns: keysUnder('customer-returns'),
  dailyReportSales: keysUnder('daily-report-sales'),
  dailyReportDetails: keysUnder('daily-report-details'),
  managerDebts: keysUnder('mgr-debts'),
  myDebts: keysUnder('my-debts'),
  salary: keysUnder('salary'),
  branchAssets: keysUnder('branch-assets'),
  branchAsset: keysUnder('branch-asset'),
}

export type QueryHead = ReturnType<(typeof queryKeys)[keyof typeof queryKeys]>[0]

/** After a write: everything under these heads is read again, at once where a screen shows it. */
export async function refreshHeads(client: QueryClient, ...heads: readonly QueryHead[]): Promise<void> {
  await Promise.all(heads.map((head) => client.invalidateQueries({ queryKey: [head] })))
}

/** Data that changes rarely and that almost every screen needs. The device keeps these answers, and those that ask for it by `isKept`. */
export const REFERENCE_QUERY_HEADS: ReadonlySet<string> = new Set<QueryHead>([
  'profile',
  'branches',
  'profilesLite',
  'suppliersLite',
  'suppliersFull',
  'appSettings',
  'doctors',
])

/** Money and activity that changes all day. */
export const LIVE_QUERY_HEADS: ReadonlySet<string> = new Set<QueryHead>([
  'sales',
  'expenses',
  'supplierTx',
  'supplierBalances',
  'clientDebts',
  'clientDebtLedger',
  'dashboard',
  'motivation',
])

const REFERENCE_FRESH_MS = 30 * 60_000
const LIVE_FRESH_MS = 45_000
const OTHER_FRESH_MS = 60_000

export function queryKeyHead(key: QueryKey): string {
  return typeof key[0] === 'string' ? key[0] : ''
}

export function staleTimeForQueryKey(key: QueryKey): number {
  const head = queryKeyHead(key)
  if (REFERENCE_QUERY_HEADS.has(head)) return REFERENCE_FRESH_MS
  if (LIVE_QUERY_HEADS.has(head)) return LIVE_FRESH_MS
  return OTHER_FRESH_MS
}
