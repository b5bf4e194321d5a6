import type { Query, QueryClient, QueryFilters, QueryKey } from '@tanstack/react-query'
import { isRunning, renewRows, takesRows } from './changedRows'
import type { TableChange, TableName } from './changeFeed'
import { isAskedAfter } from './feedsFirst'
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

/** The reads on screen that have become stale, and whether they were already running then: such an answer may be older than the change. */
const stale = new WeakMap<QueryClient, Map<Query, boolean>>()

/**
 * For changes that are reported: a sale moves several tables, and a page watches several. Each read is made once for all of them. With
 * `change`, only what was asked for before it, and a list that takes single rows reads only those.
 */
export function invalidateKeys(client: QueryClient, keys: readonly QueryKey[], change?: TableChange | { at: number }): void {
  const onScreen = stale.get(client) ?? new Map<Query, boolean>()
  if (!stale.has(client)) setTimeout(() => readAgain(client, onScreen), TOGETHER_MS)
  stale.set(client, onScreen)
  for (const query of keys.flatMap((key) => client.getQueryCache().findAll(readsUnder(key)))) {
    if (change && isAskedAfter(query, change.at)) continue
    if (change && 'ids' in change && takesRows(query, change)) {
      void renewRows(client, query, change)
      continue
    }
    query.invalidate()
    if (query.isActive()) onScreen.set(query, onScreen.get(query) || isRunning(query))
  }
}

/** The same for the own entries of this phone: their feed may be late, or not stand at all. */
export const tellRows = (client: QueryClient, table: TableWithHeads, ids: readonly string[]): void =>
  invalidateKeys(
    client,
    queryKeysForTable(table).map((head) => [head]),
    { table, ids: new Set(ids), at: performance.now() },
  )

function readAgain(client: QueryClient, queries: ReadonlyMap<Query, boolean>): void {
  stale.delete(client)
  for (const [query, wasRunning] of queries) void renew(client, query, wasRunning)
}

/** A running read is never broken off: its answer is shown, and only then asked for again. */
async function renew(client: QueryClient, query: Query, wasRunning: boolean): Promise<void> {
  const itself = { predicate: (one: Query) => one === query }
  if (wasRunning && isRunning(query)) await client.refetchQueries(itself, { cancelRefetch: false })
  await client.invalidateQueries(itself, { cancelRefetch: false })
}
