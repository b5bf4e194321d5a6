import type { Claims, Database } from '../database.ts'

export type Row = Record<string, unknown>
type TableInfo = { quoted: string; keys: string[]; sameKey: string; columns: string[]; told: string; readers: string[] }
export type Tables = Map<string, TableInfo>
export type Change = {
  table: string
  type: 'INSERT' | 'UPDATE' | 'DELETE'
  at: string
  key: Row
  new: Row | null
  old: Row | null
  /** The row is not deleted: it has moved to another branch, and is gone for whoever is not told of this update. */
  movedBy?: Change
}

/** How many changes are taken at a time; requests get their turn in between. */
const batchSize = 500

/**
 * Every table whose changes are told, with what is needed to find a row again, and the columns that may be read. One with the comment
 * "not told" stays out of the feeds: a signature would make every change a hundred times heavier.
 */
export async function tablesOf({ owner }: Database): Promise<Tables> {
  const { rows } = await owner.query<TableInfo & { name: string }>(`
    select c.relname as name, format('%I', c.relname) as quoted,
      array_agg(a.attname::text) filter (where a.attnum = any (i.indkey)) as keys,
      string_agg(format('t.%1$I = k.%1$I', a.attname), ' and ') filter (where a.attnum = any (i.indkey)) as "sameKey",
      coalesce(array_agg(a.attname::text) filter (where may_read), '{}') as columns,
      string_agg(quote_ident(a.attname), ', ') filter (where may_read and col_description(c.oid, a.attnum) is distinct from 'not told') as told,
      array(select rolname::text from pg_roles where rolname in ('anon', 'authenticated') and has_any_column_privilege(oid, c.oid, 'select')) as readers
    from pg_class c
    join pg_index i on i.indrelid = c.oid and i.indisprimary
    join pg_attribute a on a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
    cross join has_column_privilege('authenticated', c.oid, a.attnum, 'select') may_read
    where c.relnamespace = 'public'::regnamespace and c.relkind = 'r'
    group by c.oid`)
  return new Map(rows.map((row) => [row.name, row]))
}

/** Takes the oldest changes out of the log. A pharmacy writes one change after another, so their numbers follow the order of its commits. */
export async function takeChanges({ owner }: Database, tables: Tables): Promise<Change[]> {
  const { rows } = await owner.query<{ changes: Omit<Change, 'key'>[] }>(
    `with taken as (
       delete from gateway.change_log where seq in (select seq from gateway.change_log order by seq limit $1) returning *
     )
     select coalesce(json_agg(json_build_object('table', tbl, 'type', op, 'at', at, 'new', new, 'old', old) order by seq), '[]') as changes
     from taken`,
    [batchSize],
  )
  const keyOf = ({ table, new: now, old }: Omit<Change, 'key'>) =>
    Object.fromEntries((tables.get(table)?.keys ?? []).map((column) => [column, (now ?? old)?.[column]]))
  return (rows[0]?.changes ?? []).flatMap((logged) => {
    const change: Change = { ...logged, key: keyOf(logged) }
    const hasMoved = change.type === 'UPDATE' && change.old?.branch_id !== change.new?.branch_id
    return hasMoved ? [change, { ...change, type: 'DELETE', new: null, movedBy: change }] : [change]
  })
}

/**
 * The changed rows that a caller may read, by their change, as they are now. A deleted row can no longer be tested against the
 * row rules: it is told, by its old values, inside its own pharmacy.
 */
export async function rowsFor(database: Database, { sub, role }: Claims, changes: Change[], tables: Tables): Promise<Map<Change, Row>> {
  const present = changes.filter((change) => change.type !== 'DELETE' && tables.get(change.table)?.readers.includes(role))
  const names = [...new Set(present.map((change) => change.table))]
  const reads = names.map((name, index) => {
    const { quoted, sameKey, told } = tables.get(name) as TableInfo
    return `select c.place, to_jsonb(t) from jsonb_to_recordset($${index + 1}) as c (place int, key jsonb),
      jsonb_populate_record(null::public.${quoted}, c.key) k join (select ${told} from public.${quoted}) t on ${sameKey}`
  })
  const keys = names.map((name) => JSON.stringify(present.flatMap(({ table, key }, place) => (table === name ? [{ place, key }] : []))))
  const query = ['select -1 as place, to_jsonb(app.my_pharmacy()) as row', ...reads].join(' union all ')
  const { rows } = await database.as({ sub, role }, (tx) => tx.query<{ place: number; row: Row }>(query, keys))

  const found = new Map<Change, Row>()
  for (const { place, row } of rows) {
    const change = present[place]
    if (change) found.set(change, row)
  }
  const pharmacy: unknown = rows.find(({ place }) => place === -1)?.row
  for (const change of changes) {
    if (change.type === 'DELETE' && change.old && pharmacy && change.old.pharmacy_id === pharmacy) found.set(change, change.old)
  }
  return found
}
