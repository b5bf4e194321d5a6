import type { QueryClient, QueryKey } from '@tanstack/react-query'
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
export function invalidateQueryKey(client: QueryClient, head: string): Promise<void> {
  if (head !== 'dashboard') return client.invalidateQueries({ queryKey: [head] })
  return client.invalidateQueries({ queryKey: [head], predicate: (query) => query.queryKey[1] !== 'muammolar' })
}

export function invalidateKeys(client: QueryClient, keys: readonly QueryKey[]): void {
  for (const key of keys) {
    const [head] = key
    if (key.length === 1 && typeof head === 'string') void invalidateQueryKey(client, head)
    else void client.invalidateQueries({ queryKey: key })
  }
}
