import type { Query, QueryClient, QueryFilters, QueryKey } from '@tanstack/react-query'
import type { TableName } from './changeFeed'
import type { QueryHead } from './queryKeys'

/** Which reads a change of a backend table makes stale, by the head of their key. */
const HEADS_BY_TABLE = {
  sales: ['sales', 'dashboard'],
  expenses: ['expenses', 'dashboard'],
  supplier_transactions: ['supplierTx', 'supplierBalances', 'dashboard'],
  suppliers: ['suppliersLite', 'suppliersFull', 'supplierTx'],
  client_debts: ['clientDebts', 'dashboard'],
  client_debt_payments: ['clientDebts', 'clientDebtLedger', 'dashboard'],
  client_debt_events: ['clientDebtLedger'],
  client_credit_limits: ['clientDebts'],
  attendance: ['attendance', 'dashboard'],
  profiles: ['profilesLite', 'profile'],
  branches: ['branches'],
  doctors: ['doctors'],
  motivation_campaigns: ['motivation', 'dashboard'],
  motivation_sales: ['motivation', 'dashboard'],
  motivation_payouts: ['motivation', 'dashboard'],
  app_settings: ['appSettings'],
} as const satisfies Partial<Record<TableName, readonly QueryHead[]>>

export type TableWithHeads = keyof typeof HEADS_BY_TABLE

export function queryKeysForTable(table: string): readonly QueryHead[] {
  return Object.hasOwn(HEADS_BY_TABLE, table) ? HEADS_BY_TABLE[table as TableWithHeads] : []
}

/** The problems centre is heavy to read, so a changed sale or expense leaves its views alone. */
function readsUnder(key: QueryKey): QueryFilters {
  const isLight = (query: Query) => query.queryKey[1] !== 'muammolar'
  return { queryKey: key, ...(key.length === 1 && key[0] === 'dashboard' && { predicate: isLight }) }
}

export function invalidateQueryKey(client: QueryClient, head: string): Promise<void> {
  return client.invalidateQueries(readsUnder([head]))
}

const TOGETHER_MS = 100
const outdated = new WeakMap<QueryClient, Set<Query>>()

/** For changes that are reported: a sale moves several tables, and a page watches several. Each read is made once for all of them. */
export function invalidateKeys(client: QueryClient, keys: readonly QueryKey[]): void {
  const onScreen = outdated.get(client) ?? new Set()
  if (!outdated.has(client)) setTimeout(() => void readAgain(client, onScreen), TOGETHER_MS)
  outdated.set(client, onScreen)
  for (const key of keys) {
    void client.invalidateQueries({ ...readsUnder(key), refetchType: 'none' })
    for (const query of client.getQueryCache().findAll({ ...readsUnder(key), type: 'active' })) onScreen.add(query)
  }
}

async function readAgain(client: QueryClient, queries: Set<Query>): Promise<void> {
  outdated.delete(client)
  const firstReads = [...queries].filter(({ state }) => state.data === undefined && state.fetchStatus === 'fetching')
  await client.refetchQueries({ type: 'active', predicate: (query) => queries.has(query) })
  // The client does not begin a first read anew, and its answer may be older than the change.
  if (firstReads.length > 0) await client.refetchQueries({ type: 'active', predicate: (query) => firstReads.includes(query) })
}
