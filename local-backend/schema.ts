import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import { fileURLToPath } from 'node:url'
import type { Connection, Owner } from './database.ts'

export const schemaFolder = fileURLToPath(new URL('./schema', import.meta.url))

/** The schema's files in the order in which they are loaded: by name, a folder's files where the folder stands. */
export function schemaFiles(folder = schemaFolder): string[] {
  return readdirSync(folder, { withFileTypes: true })
    .sort((a, b) => (a.name < b.name ? -1 : 1))
    .flatMap((entry) => {
      const path = join(folder, entry.name)
      if (entry.isDirectory()) return schemaFiles(path)
      return entry.name.endsWith('.sql') ? [path] : []
    })
}

/** A part of the schema, by the name of its file. */
type Part = { name: string; sql: string }

/**
 * What a database gets, in this order. Ground, tables and changes come once. The rules come again whenever they differ: a changed rule
 * needs no script, so they hold no data. What the ground and the tables have got since a server first had data stands in `changes`. A
 * database remembers these files by their names, so one that a colleague brings later is not left out for its lower number; and a file
 * that was given a new name would run twice.
 */
function readSchema(folder = schemaFolder) {
  const parts = schemaFiles(folder).map((file) => ({ name: relative(folder, file).replaceAll('\\', '/'), sql: readFileSync(file, 'utf8') }))
  const isChange = ({ name }: Part) => name.startsWith('changes/')
  const isRule = ({ name }: Part) => /^[34]-/.test(name)
  const rules = parts.filter(isRule)
  const hash = createHash('sha256')
  for (const { name, sql } of rules) hash.update(`${name}\0${sql}\0`)
  return {
    ground: parts.filter((part) => !isChange(part) && !isRule(part)),
    changes: parts.filter(isChange),
    rules,
    hash: hash.digest('hex'),
  }
}

type Schema = ReturnType<typeof readSchema>

/** Functions that are there before the rules come, and so outlast them. Those of an extension are its own. */
const keepFunctions = `
update gateway.schema_version set functions = array(
  select oid::regprocedure from pg_proc where pronamespace in ('public'::regnamespace, 'app'::regnamespace)
);`

const dropRules = `
do $$
declare r record;
begin
  for r in
    select polname as name, polrelid::regclass as tbl from pg_policy where polrelid <> 'storage.objects'::regclass or polname <> 'tenant'
  loop
    execute format('drop policy %I on %s', r.name, r.tbl);
  end loop;
  for r in
    select tgname as name, tgrelid::regclass as tbl from pg_trigger t join pg_class c on c.oid = tgrelid
    where not tgisinternal and relnamespace = 'public'::regnamespace
  loop
    execute format('drop trigger %I on %s', r.name, r.tbl);
  end loop;
  for r in
    select conname as name, conrelid::regclass as tbl from pg_constraint
    where connamespace = 'public'::regnamespace and contype = 'c' and conname ~ '_(limits|texts|kinds)_check$'
  loop
    execute format('alter table %s drop constraint %I', r.tbl, r.name);
  end loop;
  for r in
    select p.oid::regprocedure as name from pg_proc p
    where pronamespace in ('public'::regnamespace, 'app'::regnamespace)
      and p.oid <> all (select unnest(functions)::oid from gateway.schema_version)
      and not exists (select from pg_depend where classid = 'pg_proc'::regclass and objid = p.oid and deptype = 'e')
    order by prokind = 'a' desc -- an aggregate goes with its function
  loop
    execute format('drop routine if exists %s cascade', r.name);
  end loop;
end $$;
revoke all on all tables in schema public, app from anon, authenticated;
grant select on all tables in schema public to authenticated;
truncate gateway.jobs, app.audited_tables;
delete from public.module_guides;`

const numberOf = ({ name }: Part) => Number.parseInt(name.slice('changes/'.length), 10)

// Copies of Volmira from before change 8 look at the highest number, to refuse a database that is newer than they are.
const remember = ({ changes, hash }: Schema) => `
update gateway.schema_version set changes = ${Math.max(...changes.map(numberOf))}, rules = '${hash}';
insert into gateway.applied_changes values ${changes.map(({ name }) => `('${name}')`).join(', ')} on conflict do nothing;`

/** The names of the changes that the database has. Before change 8 it knew only the number of the last one. */
async function readApplied(tx: Connection, { changes }: Schema, last: number): Promise<string[]> {
  const known = await tx.query(`select where to_regclass('gateway.applied_changes') is not null`)
  if (known.rows.length === 0) return changes.filter((change) => numberOf(change) <= last).map(({ name }) => name)
  const { rows } = await tx.query<{ name: string }>('select name from gateway.applied_changes order by name')
  return rows.map(({ name }) => name)
}

/** Everything that a database without a schema gets. */
const allParts = (schema: Schema): Part[] => [
  ...schema.ground,
  ...schema.changes,
  { name: 'functions', sql: keepFunctions },
  ...schema.rules,
  { name: 'version', sql: remember(schema) },
]

async function load(connection: Connection, parts: Part[]): Promise<void> {
  for (const { name, sql } of parts) {
    try {
      await connection.exec(sql)
    } catch (error) {
      throw new Error(`${name}: ${error instanceof Error ? error.message : error}`, { cause: error })
    }
  }
}

/** Fills an empty database. */
export const createSchema = (connection: Connection, folder?: string): Promise<void> => load(connection, allParts(readSchema(folder)))

/** The whole schema as one file for `psql`. */
export function schemaScript(): string {
  const parts = allParts(readSchema()).map(({ name, sql }) => `-- ${name}\n${sql.trim()}\n`)
  return `begin;
set local search_path = public, app;
set local timezone = 'Asia/Tashkent';

${parts.join('\n')}
commit;
`
}

/**
 * Brings a database with or without data to this version, as a whole or not at all. Only one backend does so at a time. Answers whether
 * the database was empty.
 */
export async function updateSchema(owner: Owner, folder?: string): Promise<boolean> {
  const schema = readSchema(folder)
  return owner.transaction(async (tx) => {
    await tx.query(`select pg_advisory_xact_lock(hashtext('volmira schema'))`)
    // A client is known by the small letters of his name.
    const letters = await tx.query(`select where lower('Ў') = 'ў'`)
    if (letters.rows.length === 0)
      throw new Error("The database knows only English letters. Create it with encoding 'UTF8' and locale 'C.UTF-8'.")
    const found = await tx.query(`select where to_regclass('gateway.schema_version') is not null`)
    if (found.rows.length === 0) {
      await load(tx, allParts(schema))
      return true
    }
    const { rows } = await tx.query<{ changes: number; rules: string }>('select changes, rules from gateway.schema_version')
    const stored = rows[0] ?? { changes: 0, rules: '' }
    const applied = await readApplied(tx, schema, stored.changes)
    const unknown = applied.filter((name) => !schema.changes.some((change) => change.name === name))
    if (unknown.length > 0) {
      throw new Error(`The database has ${unknown.join(', ')}, which this version of Volmira does not know. Start the newer one.`)
    }
    const missing = schema.changes.filter(({ name }) => !applied.includes(name))
    if (missing.length === 0 && stored.rules === schema.hash) return false
    console.log(`Updating the schema${missing.map(({ name }) => `, ${name}`).join('')} …`)
    await load(tx, [
      { name: 'old rules', sql: dropRules },
      ...missing,
      { name: 'functions', sql: keepFunctions },
      ...schema.rules,
      { name: 'version', sql: remember(schema) },
    ])
    return false
  })
}
