import type { Query, QueryClient } from '@tanstack/react-query'
import type { TableChange, TableName } from './changeFeed'

export type ChangedRows = { table: TableName; ids: string[] }
/** Brings a long list up to date by reading the changed rows alone. Answers undefined when the whole list has to be read. */
export type RenewRows<List> = (list: List, changed: ChangedRows) => Promise<List | undefined>

/** So many are read with one request; more come sooner with all the others. */
const MOST_ROWS = 100

/** What is still to be read for a list. One read follows the other, so that the latest answer stands last. */
const waiting = new WeakMap<Query, TableChange[]>()

export const isRunning = (query: Query): boolean => query.state.fetchStatus === 'fetching'

/** A list that has to be read as a whole anyway does not take single rows. */
export const takesRows = (query: Query, { ids }: TableChange): boolean =>
  ids !== null && query.meta?.renewRows !== undefined && (isRunning(query) || !query.state.isInvalidated)

/** Reads the changed rows of an open list, one read after the other. Where that cannot be, the whole list. */
export async function renewRows(client: QueryClient, query: Query, change: TableChange): Promise<void> {
  const others = waiting.get(query)
  if (others) return void others.push(change)
  const changes = [change]
  waiting.set(query, changes)
  while (changes.length > 0) {
    // The answer that is on its way may be older than the change.
    if (isRunning(query)) await query.fetch().catch(() => {})
    const told = changes.splice(0)
    const { data, isInvalidated, dataUpdatedAt } = query.state
    const list = isInvalidated ? undefined : await renewList(query, told)
    // Somebody else may have signed in.
    if (client.getQueryCache().get(query.queryHash) !== query) break
    // Another read came between: the changed rows belong into its list.
    if (isRunning(query) || query.state.data !== data) changes.push(...told)
    else if (list === undefined) void client.invalidateQueries({ predicate: (one) => one === query }, { cancelRefetch: false })
    else client.setQueryData(query.queryKey, list, { updatedAt: dataUpdatedAt })
  }
  waiting.delete(query)
}

async function renewList(query: Query, changes: readonly TableChange[]): Promise<unknown> {
  const renew = query.meta?.renewRows as RenewRows<unknown> | undefined
  let list: unknown = query.state.data
  for (const table of new Set(changes.map((change) => change.table))) {
    const ids = [...new Set(changes.flatMap((change) => (change.table === table ? [...(change.ids ?? [])] : [])))]
    if (list === undefined || ids.length > MOST_ROWS) return undefined
    list = await renew?.(list, { table, ids }).catch(() => undefined)
  }
  return list
}

/** The list with these rows as they are now. One that was not found is deleted, or no longer for this user. */
export const putRows = <Row extends { id: string }>(list: readonly Row[], ids: readonly string[], found: readonly Row[]): Row[] => [
  ...list.filter(({ id }) => !ids.includes(id)),
  ...found,
]

/** Sorts the list itself. Of those with the same time the order by id stays the same at every read. */
export const sortNewestFirst = <Row extends { id: string; created_at: string }>(rows: Row[]): Row[] =>
  rows.sort((a, b) => (a.created_at === b.created_at ? (a.id < b.id ? -1 : 1) : a.created_at < b.created_at ? 1 : -1))
