import { type QueryKey, useQueryClient } from '@tanstack/react-query'
import { useEffect, useEffectEvent } from 'react'
import { feedName, type TableChange, type TableFeed, type TableName, watchTable } from './changeFeed'
import { invalidateKeys, queryKeysForTable, type TableWithHeads } from './tableKeys'

type Options = Omit<TableFeed, 'table'> & {
  /** Take the keys that belong to the table; the default when no keys are given. */
  useTableMap?: boolean
}

/**
 * Keeps what the screen shows current: a change of the table makes the given keys stale. Without keys those that belong to the
 * table are taken; a table that has none of its own does not compile then, for its changes would refresh nothing.
 */
export function useRealtimeTable(table: TableWithHeads, keys: readonly QueryKey[], options?: Options): void
export function useRealtimeTable(
  table: TableName,
  keys: readonly [QueryKey, ...QueryKey[]],
  options?: Options & { useTableMap?: false },
): void
export function useRealtimeTable(
  table: TableName,
  keys: readonly QueryKey[],
  { schema = 'public', filter, useTableMap = keys.length === 0 }: Options = {},
): void {
  const client = useQueryClient()
  // Reads the latest keys when a change arrives, so that new keys need no new subscription.
  const refresh = useEffectEvent((change: TableChange) =>
    invalidateKeys(client, useTableMap ? queryKeysForTable(table).map((head) => [head]) : keys, change),
  )
  useEffect(() => watchTable(feedName(table, filter), { table, schema, filter }, (change) => refresh(change)), [table, schema, filter])
}
