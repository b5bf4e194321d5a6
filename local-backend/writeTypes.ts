import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Owner } from './database.ts'
import { openDatabase } from './embeddedDatabase.ts'
import { createSchema, schemaFiles } from './schema.ts'

// `npm run types`: writes the client's types of all tables, views and procedures from the schema.
//
// Inserts and updates take only the columns that signed-in users may write. A column that is checked against a list becomes a union.
// PostgreSQL does not say whether a procedure can answer null; where it can, its comment does:
// `comment on function f is '@nullable phone, balance'`, or just '@nullable' when it answers one value.

type Column = {
  name: string
  type: string
  required: boolean
  hasDefault: boolean
  insertable: boolean
  updatable: boolean
  checks: string[]
}
type ForeignKey = { name: string; column: string; target: string; targetColumn: string; oneToOne: boolean }
type Relation = { name: string; isView: boolean; columns: Column[]; keys: ForeignKey[] }
type Parameter = { name: string; type: string; isInput: boolean }
type Procedure = {
  name: string
  parameters: Parameter[]
  defaults: number
  returns: string
  returnsTable: string | null
  isSet: boolean
  isRead: boolean
  comment: string
}

const relations = `
  select c.relname as name, c.relkind = 'v' as "isView",
    (
      select json_agg(json_build_object(
        'name', a.attname, 'type', t.typname, 'required', a.attnotnull, 'hasDefault', a.atthasdef,
        'insertable', has_column_privilege('authenticated', c.oid, a.attnum, 'insert'),
        'updatable', has_column_privilege('authenticated', c.oid, a.attnum, 'update'),
        'checks', array(select pg_get_constraintdef(oid) from pg_constraint where conrelid = c.oid and contype = 'c' and conkey = array[a.attnum])
      ) order by a.attnum)
      from pg_attribute a join pg_type t on t.oid = a.atttypid
      where a.attrelid = c.oid and a.attnum > 0 and not a.attisdropped
        and (
          not has_any_column_privilege('authenticated', c.oid, 'select') or has_column_privilege('authenticated', c.oid, a.attnum, 'select')
            or exists (select from pg_proc where proname = a.attname and pronargs = 1 and proargtypes[0] = c.reltype)
        )
    ) as columns,
    (
      select coalesce(json_agg(json_build_object(
        'name', k.conname, 'column', ours.attname, 'target', target.relname, 'targetColumn', theirs.attname,
        'oneToOne', exists (select from pg_index where indrelid = c.oid and indisunique and indpred is null and indkey::int2[] <@ k.conkey)
      ) order by k.conname), '[]')
      from pg_constraint k
      join pg_class target on target.oid = k.confrelid
      join pg_attribute ours on ours.attrelid = c.oid and ours.attnum = k.conkey[1]
      join pg_attribute theirs on theirs.attrelid = target.oid and theirs.attnum = k.confkey[1]
      where k.conrelid = c.oid and k.contype = 'f'
    ) as keys
  from pg_class c
  where c.relnamespace = 'public'::regnamespace and c.relkind in ('r', 'v')
  order by c.relname`

const procedures = `
  select p.proname as name, p.pronargdefaults as defaults, r.typname as returns, nullif(r.typrelid, 0)::regclass::text as "returnsTable",
    p.proretset as "isSet", p.provolatile <> 'v' as "isRead", coalesce(obj_description(p.oid, 'pg_proc'), '') as comment,
    (
      select coalesce(json_agg(json_build_object(
        'name', p.proargnames[place], 'type', t.typname, 'isInput', coalesce(p.proargmodes[place], 'i') = 'i'
      ) order by place), '[]')
      from unnest(coalesce(p.proallargtypes, p.proargtypes::oid[])) with ordinality as given (type, place)
      join pg_type t on t.oid = given.type
    ) as parameters
  from pg_proc p join pg_type r on r.oid = p.prorettype
  where p.pronamespace = 'public'::regnamespace and r.typname <> 'trigger'
    and (p.pronargs = 0 or p.proargnames is not null) -- a function of a row is read like one of its columns
    and (has_function_privilege('authenticated', p.oid, 'execute') or has_function_privilege('anon', p.oid, 'execute'))
  order by p.proname`

const numbers = ['int2', 'int4', 'int8', 'float4', 'float8', 'numeric']

function typeName(type: string): string {
  if (type.startsWith('_')) return `${typeName(type.slice(1))}[]`
  if (numbers.includes(type)) return 'number'
  if (type === 'bool') return 'boolean'
  if (type === 'void') return 'undefined'
  return type.startsWith('json') ? 'Json' : 'string'
}

/** The values of a check like `role in ('direktor', 'menejer')`, which PostgreSQL prints as `role = ANY (ARRAY[…])`. */
function listedValues(check: string): string[] {
  const list = /^CHECK \(\(\w+ = (?:ANY \(ARRAY\[(.+)\]\)|('.+'::text))\)\)$/.exec(check)
  return (list?.[1] ?? list?.[2])?.match(/'(?:[^']|'')*'|\d+/g) ?? []
}

function columnType({ type, required, checks }: Column): string {
  const values = checks.flatMap(listedValues).map((value) => value.replace(/^'|'$/g, '"').replaceAll("''", "'"))
  return (values.join(' | ') || typeName(type)) + (required ? '' : ' | null')
}

function relationType({ name, isView, columns, keys }: Relation): string {
  const row = columns.map((column) => `${column.name}: ${columnType(column)}`)
  const input = (writable: Column[], isOptional: (column: Column) => boolean) => {
    const fields = writable.map((column) => `${column.name}${isOptional(column) ? '?' : ''}: ${columnType(column)}`)
    return fields.length > 0 ? `{ ${fields.join('; ')} }` : 'never'
  }
  const relationships = keys.map(
    (key) =>
      `{ foreignKeyName: '${key.name}'; columns: ['${key.column}']; isOneToOne: ${key.oneToOne}; ` +
      `referencedRelation: '${key.target}'; referencedColumns: ['${key.targetColumn}'] }`,
  )
  const writing = `
        Insert: ${input(
          columns.filter((column) => column.insertable),
          (column) => column.hasDefault || !column.required,
        )}
        Update: ${input(
          columns.filter((column) => column.updatable),
          () => true,
        )}`
  return `${name}: {
        Row: { ${row.join('; ')} }${isView ? '' : writing}
        Relationships: [${relationships.join(', ')}]
      }`
}

function procedureType({ name, parameters, defaults, returns, returnsTable, isSet, comment }: Procedure): string {
  const inputs = parameters.filter((parameter) => parameter.isInput)
  const args = inputs.map((input, i) => `${input.name}${i < inputs.length - defaults ? '' : '?'}: ${typeName(input.type)} | null`)

  const isNullable = comment.includes('@nullable')
  const nullable: string[] = comment.match(/\w+/g) ?? []
  const columns = parameters
    .filter((parameter) => !parameter.isInput)
    .map((column) => `${column.name}: ${typeName(column.type)}${isNullable && nullable.includes(column.name) ? ' | null' : ''}`)

  let answer = typeName(returns) + (isNullable ? ' | null' : '')
  if (columns.length > 0) answer = `{ ${columns.join('; ')} }`
  if (returnsTable) answer = `Database['public']['Tables']['${returnsTable}']['Row']`
  return `${name}: {
        Args: ${args.length > 0 ? `{ ${args.join('; ')} }` : 'never'}
        Returns: ${isSet ? `(${answer})[]` : answer}
      }`
}

async function databaseType(db: Owner): Promise<string> {
  const found = (await db.query<Relation>(relations)).rows
  const runnable = (await db.query<Procedure>(procedures)).rows
  const reading = runnable.filter(({ isRead }) => isRead)
  const section = (types: string[]) => (types.length > 0 ? `{\n      ${types.join('\n      ')}\n    }` : '{ [_ in never]: never }')
  return `export type Json = string | number | boolean | null | { [key: string]: Json | undefined } | Json[]

export type Database = {
  public: {
    Tables: ${section(found.filter((relation) => !relation.isView).map(relationType))}
    Views: ${section(found.filter((relation) => relation.isView).map(relationType))}
    Functions: ${section(runnable.map(procedureType))}
  }
}

export type ReadingProcedure = ${reading.map(({ name }) => `'${name}'`).join(' | ')}
`
}

async function writeTypes(): Promise<void> {
  const target = fileURLToPath(new URL('../src/core/backend/database.ts', import.meta.url))
  const sources = [fileURLToPath(import.meta.url), ...schemaFiles()]
  const hash = createHash('sha256')
  for (const file of sources) hash.update(readFileSync(file))
  const firstLine = `// Made from local-backend/schema by \`npm run types\`: ${hash.digest('hex')}\n`
  if (existsSync(target) && readFileSync(target, 'utf8').startsWith(firstLine)) return

  const db = await openDatabase()
  await createSchema(db.owner)
  mkdirSync(dirname(target), { recursive: true })
  writeFileSync(target, firstLine + (await databaseType(db.owner)))
  await db.close()
}

await writeTypes()
