import type { Owner } from '../../database.ts'

export type Column = { name: string; type: string; default: string | null }
/** `computed`: functions of a row, which can be asked for like its columns. `hidden`: columns that callers may not read. */
export type Table = { name: string; columns: Map<string, Column>; computed: Map<string, Column>; primaryKey: string[]; hidden: string[] }
type ForeignKey = { name: string; from: string; columns: string[]; to: string; toColumns: string[]; oneToOne: boolean }
export type Argument = { name: string; type: string; required: boolean }
export type Procedure = {
  name: string
  arguments: Argument[]
  /** Answers any number of rows or values. */
  set: boolean
  /** The shape of its rows; without one it answers bare values, or nothing at all. */
  rows: Table | null
  nothing: boolean
}

/** What schema `public` holds: all that a request can reach. Its names are the only ones that come into a statement. */
export type Catalogue = { tables: Map<string, Table>; keys: ForeignKey[]; procedures: Procedure[] }

// A type without its length ("bpchar", not "character"): a longer value must be compared whole, not cut.
const columnsOf = (relation: string) => `(
  select json_agg(json_build_object(
      'name', a.attname, 'type', format_type(a.atttypid, -1),
      'default', case when a.attgenerated = '' then pg_get_expr(d.adbin, d.adrelid) end) order by a.attnum)
  from pg_attribute a left join pg_attrdef d on d.adrelid = a.attrelid and d.adnum = a.attnum
  where a.attrelid = ${relation} and a.attnum > 0 and not a.attisdropped)`

const namesOf = (relation: string, numbers: string) => `(
  select json_agg(a.attname order by k.position)
  from unnest(${numbers}) with ordinality k (number, position)
  join pg_attribute a on a.attrelid = ${relation} and a.attnum = k.number)`

const tablesSql = `
  select c.relname as name, ${columnsOf('c.oid')} as columns, ${namesOf('c.oid', 'p.conkey')} as "primaryKey",
    (select json_agg(json_build_object('name', proname, 'type', format_type(prorettype, -1), 'default', null)) from pg_proc
     where pronamespace = 'public'::regnamespace and prokind = 'f' and not proretset and pronargs = 1 and proargtypes[0] = c.reltype) as computed,
    case when has_any_column_privilege('authenticated', c.oid, 'select') then array(
      select attname::text from pg_attribute a
      where attrelid = c.oid and attnum > 0 and not attisdropped and not has_column_privilege('authenticated', c.oid, attnum, 'select')
    ) end as hidden
  from pg_class c left join pg_constraint p on p.conrelid = c.oid and p.contype = 'p'
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'p', 'v', 'm')`

const keysSql = `
  select k.conname as name, f.relname as "from", ${namesOf('f.oid', 'k.conkey')} as columns,
    t.relname as "to", ${namesOf('t.oid', 'k.confkey')} as "toColumns",
    exists (select from pg_index i where i.indrelid = f.oid and i.indisunique and i.indpred is null and i.indkey::int2[] <@ k.conkey) as "oneToOne"
  from pg_constraint k join pg_class f on f.oid = k.conrelid join pg_class t on t.oid = k.confrelid
  where k.contype = 'f' and f.relnamespace = 'public'::regnamespace and t.relnamespace = 'public'::regnamespace`

// Arguments are passed by name, so a function with a nameless one cannot be called; triggers neither.
const proceduresSql = `
  select p.proname as name, p.proretset as set, p.prorettype = 'void'::regtype as nothing, i.arguments,
    coalesce(o.columns, ${columnsOf('r.oid')}) as columns, r.relname as relation
  from pg_proc p
  join pg_type t on t.oid = p.prorettype
  left join pg_class r on r.oid = t.typrelid
  cross join lateral (
    select coalesce(json_agg(json_build_object(
        'name', a.name, 'type', format_type(a.type, -1), 'required', a.position <= p.pronargs - p.pronargdefaults) order by a.position), '[]') as arguments,
      coalesce(bool_or(coalesce(a.name, '') = ''), false) as nameless
    from (
      select a.name, a.type, row_number() over (order by a.position) as position
      from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[]), p.proargnames, p.proargmodes) with ordinality a (type, name, mode, position)
      where coalesce(a.mode, 'i') in ('i', 'b', 'v')) a) i
  cross join lateral (
    select json_agg(json_build_object('name', a.name, 'type', format_type(a.type, -1), 'default', null) order by a.position) as columns
    from unnest(p.proallargtypes, p.proargnames, p.proargmodes) with ordinality a (type, name, mode, position)
    where a.mode in ('o', 'b', 't')) o
  where p.pronamespace = 'public'::regnamespace and p.prokind = 'f' and not i.nameless
    and p.prorettype not in ('trigger'::regtype, 'event_trigger'::regtype)`

type TableRow = { name: string; columns: Column[]; computed?: Column[] | null; primaryKey: string[] | null; hidden?: string[] | null }
type ProcedureRow = Omit<Procedure, 'rows'> & { columns: Column[] | null; relation: string | null }

const byName = (columns: Column[]) => new Map(columns.map((column) => [column.name, column]))

const toTable = ({ name, columns, computed, primaryKey, hidden }: TableRow): Table => ({
  name,
  columns: byName(columns),
  computed: byName(computed ?? []),
  primaryKey: primaryKey ?? [],
  hidden: hidden ?? [],
})

const toProcedure = ({ columns, relation, ...procedure }: ProcedureRow): Procedure => ({
  ...procedure,
  rows: columns && toTable({ name: relation ?? procedure.name, columns, primaryKey: null }),
})

export async function readCatalogue(owner: Owner): Promise<Catalogue> {
  const [tables, keys, procedures] = await Promise.all([
    owner.query<TableRow>(tablesSql),
    owner.query<ForeignKey>(keysSql),
    owner.query<ProcedureRow>(proceduresSql),
  ])
  return {
    tables: new Map(tables.rows.map((row) => [row.name, toTable(row)])),
    keys: keys.rows,
    procedures: procedures.rows.map(toProcedure),
  }
}
