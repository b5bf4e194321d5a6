import { replaceEqualDeep } from '@tanstack/react-query'
import { queryClient } from '#/core/query/queryClient'
import { backendClient } from './client'
import type { Database } from './database'
import { NOT_ALLOWED } from './errors'
import { messageOf, withTimeout } from './requests'

type Tables = Database['public']['Tables']
type Values = Record<string, unknown>

/** The backend's `merge_changes` refuses in these words too. */
const RECORD_CHANGED = "Yozuv hozirgina o'zgartirilgan. Oynani yopib, qaytadan oching"

/** A colleague was first: what the pages show is no longer what stands. */
export class RecordChanged extends Error {
  constructor() {
    super(RECORD_CHANGED)
    void queryClient.invalidateQueries()
  }
}

const isSame = (value: unknown, other: unknown) => replaceEqualDeep(value, other) === value

/**
 * What the user has changed of the row that his form has seen. All else may be somebody else's change by now. Columns that say something
 * only `together` all go when one of them has changed.
 */
export function changesOf<Row extends object>(
  row: Row,
  seen: { [Column in keyof Row]?: unknown },
  together: readonly (keyof Row)[] = [],
): Partial<Row> {
  const isChanged = (column: keyof Row) => !isSame(row[column], seen[column])
  const going = together.some(isChanged) ? together : []
  const columns = (Object.keys(row) as (keyof Row)[]).filter((column) => isChanged(column) || going.includes(column))
  return Object.fromEntries(columns.map((column) => [column, row[column]])) as Partial<Row>
}

/** The same for a procedure that takes all values at once: what the user has not changed goes as it is `stored` by now. */
export function mergeChanges<Entry extends object>(entry: Entry, seen: Entry, stored: Entry): Entry {
  const changes = changesOf(entry, seen)
  const isTaken = (field: keyof Entry) => !isSame(stored[field], seen[field]) && !isSame(stored[field], entry[field])
  if ((Object.keys(changes) as (keyof Entry)[]).some(isTaken)) throw new RecordChanged()
  return { ...stored, ...changes }
}

/** For a procedure that compares by itself, with what it gets as `_seen`. */
export async function correctBy<Answer>(call: PromiseLike<Answer>, ms?: number): Promise<Answer> {
  try {
    return await withTimeout(call, ms)
  } catch (error) {
    throw messageOf(error) === RECORD_CHANGED ? new RecordChanged() : error
  }
}

/**
 * Writes the changes of a stored record, and nothing else of it. `seen` is the row with which the form has opened: what a colleague has
 * changed since is not overwritten, and the user reads why.
 */
export async function correctRow<Name extends keyof Tables>(
  table: Name,
  key: Partial<Tables[Name]['Row']>,
  seen: Partial<Tables[Name]['Row']>,
  changes: Tables[Name]['Update'],
): Promise<void> {
  if (Object.keys(changes).length === 0) return
  const seenColumns = Object.keys(changes).filter((column) => column in seen)
  const valuesIn = (row: Values) => Object.fromEntries(seenColumns.map((column) => [column, row[column]]))
  const before = { ...key, ...valuesIn(seen) }
  const rows = () => backendClient.from(table)
  if (await hasRow(rows().update(changes as never), before)) return
  // An earlier attempt may have arrived without its answer.
  if (seenColumns.length > 0 && (await hasRow(rows().select(), { ...key, ...valuesIn(changes) }))) return
  // The row rules hide a row from a change without an error.
  if (await hasRow(rows().select(), before)) throw new Error(NOT_ALLOWED)
  throw new RecordChanged()
}

type Rows = {
  filter(column: string, operator: string, value: unknown): unknown
  select(): { throwOnError(): PromiseLike<{ data: unknown[] | null }> }
}

async function hasRow(rows: Rows, values: Values): Promise<boolean> {
  for (const [column, value] of Object.entries(values)) rows.filter(column, value === null ? 'is' : 'eq', value)
  return (await withTimeout(rows.select().throwOnError())).data?.length !== 0
}
