import type { Change, Row, Tables } from './changes.ts'
import type { Caller } from './tokens.ts'

/** What a channel asks to be told. */
export type Wish = { event: string; schema: string; table?: string; filter?: string }

/** `<column>=eq.<value>`, the only filter of the change feeds. */
const filterParts = (filter: string) => filter.match(/^(\w+)=eq\.(.*)$/s)?.slice(1) ?? []

function passes(filter: string | undefined, row: Row): boolean {
  if (!filter) return true
  const [column = '', value] = filterParts(filter)
  return row[column] !== null && String(row[column]) === value
}

export const wants = ({ table, event, filter }: Wish, change: Change, row: Row) =>
  [change.table, '*', undefined].includes(table) && ['*', change.type].includes(event) && passes(filter, row)

/** Why a wish could never be served; nothing when it can. */
export function faultOf({ schema, table, filter }: Wish, { role }: Caller, tables: Tables): string | undefined {
  if (schema !== 'public') return `No change feed for schema ${schema}`
  if (table === undefined || table === '*') return filter && 'A filter needs a table'
  const info = tables.get(table)
  if (!info) return `No change feed for table ${table}`
  // The client may join before it has read its session. Refused, it soon joins again, with its token.
  if (!info.readers.includes(role)) return `Table ${table} needs a session`
  if (!filter) return
  const [column] = filterParts(filter)
  if (!column) return `Filter not supported: ${filter}`
  if (!info.columns.includes(column)) return `Table ${table} has no column ${column}`
}
