import { createHash } from 'node:crypto'
import { appendFileSync, cpSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Database, Owner } from './database.ts'
import { openDatabase } from './embeddedDatabase.ts'
import { createSchema, schemaFiles, schemaFolder, updateSchema } from './schema.ts'
import { founders } from './testDatabase.ts'

// A later version: its tables have one column more, a rule is another one, and one is gone.
const later = mkdtempSync(join(tmpdir(), 'volmira-schema-'))
let database: Database

beforeAll(async () => {
  cpSync(schemaFolder, later, { recursive: true })
  mkdirSync(join(later, 'changes'), { recursive: true })
  writeFileSync(join(later, 'changes/900-opening.sql'), 'alter table branches add column opened_on date;')
  writeFileSync(join(later, '3-rules/finance.sql'), 'create function later_rule() returns int language sql as $$ select 1 $$;')
  database = await openDatabase()
  await createSchema(database.owner)
}, 60_000)
afterAll(async () => {
  await database.close()
  rmSync(later, { recursive: true })
})

const grants = (acl: string) =>
  `(select string_agg(concat(grantee::regrole, privilege_type), ' ' order by grantee::regrole::text, privilege_type)
   from aclexplode(${acl}) where grantee <> current_user::regrole)`

/** Everything that decides what the database does. */
async function contentOf(owner: Owner): Promise<string[]> {
  const { rows } = await owner.query<{ found: string }>(`
    with own as (select oid from pg_namespace where nspname in ('public', 'app', 'gateway', 'storage'))
    select concat_ws(' ', 'function', oid::regprocedure, md5(pg_get_functiondef(oid)), ${grants('proacl')}) as found
      from pg_proc where pronamespace in (select oid from own) and prokind = 'f'
    union all select concat_ws(' ', tgrelid::regclass, pg_get_triggerdef(oid)) from pg_trigger where not tgisinternal
    union all select concat_ws(' ', schemaname, tablename, policyname, permissive, cmd, qual, with_check) from pg_policies
    union all select indexdef from pg_indexes where schemaname in ('public', 'app')
    union all select concat_ws(' ', conrelid::regclass, conname, pg_get_constraintdef(oid)) from pg_constraint where connamespace in (select oid from own)
    union all select concat_ws(' ', attrelid::regclass, attname, format_type(atttypid, atttypmod), ${grants('attacl')})
      from pg_attribute join pg_class c on c.oid = attrelid where relnamespace in (select oid from own) and relkind in ('r', 'v') and attnum > 0
    union all select concat_ws(' ', oid::regclass, relrowsecurity, ${grants('relacl')})
      from pg_class where relnamespace in (select oid from own) and relkind in ('r', 'v')
    union all select concat_ws(' ', 'job', procedure, every_seconds) from gateway.jobs
    union all select to_jsonb(t)::text from app.audited_tables t
    union all select concat_ws(' ', 'guide', module_key, title) from module_guides
    order by 1`)
  return rows.map(({ found }) => found)
}

it('brings a later version to a database with data, which then equals a fresh one', async () => {
  const { owner } = database
  const pharmacy = await founders(database).newPharmacy()
  const branch = await pharmacy.newBranch()
  await updateSchema(owner, later)

  const fresh = await openDatabase()
  await createSchema(fresh.owner, later)
  const wanted = await contentOf(fresh.owner)
  expect(await contentOf(owner)).toEqual(wanted)
  expect(wanted.length).toBeGreaterThan(2000)
  await fresh.close()
  expect((await owner.query('select nom, opened_on from branches where id = $1', [branch])).rows).toEqual([
    { nom: 'Chilonzor', opened_on: null },
  ])
}, 60_000)

it('takes a version as a whole or not at all, and refuses a database that is newer', async () => {
  const { owner } = database
  const before = await contentOf(owner)
  appendFileSync(join(later, '4-close.sql'), 'select no_such_function();')
  await expect(updateSchema(owner, later)).rejects.toThrow('4-close.sql: function no_such_function() does not exist')
  expect(await contentOf(owner)).toEqual(before)
  await expect(updateSchema(owner)).rejects.toThrow('changes/900-opening.sql')
})

it('gives a server that knows only its last number what has come since, also under a lower number', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'volmira-schema-'))
  const isOld = (file: string) => !/[34]-(rules|close)|changes[\\/](?!00[1-8])/.test(file)
  cpSync(schemaFolder, folder, { recursive: true, filter: isOld })
  const { owner, close } = await openDatabase()
  await createSchema(owner, folder)
  await owner.exec('drop table gateway.applied_changes; update gateway.schema_version set changes = 7')

  const bring = async (name: string) => {
    writeFileSync(join(folder, 'changes', name), `alter table branches add column "${name}" date;`)
    await updateSchema(owner, folder)
  }
  await bring('020-mine.sql')
  await bring('010-of-a-colleague.sql')
  const { rows } = await owner.query(`select "020-mine.sql", "010-of-a-colleague.sql" from branches`)
  expect(rows).toEqual([])
  await close()
  rmSync(folder, { recursive: true })
}, 60_000)

it('leaves ground and tables as the servers have them, which get a new column only by a file in changes/', () => {
  const ground = schemaFiles().filter((file) => /1-ground|2-tables/.test(file))
  const statements = ground.map((file) => readFileSync(file, 'utf8').replace(/--.*/g, '').replace(/\s+/g, ' '))
  expect(createHash('sha256').update(statements.join()).digest('hex').slice(0, 12)).toBe('70e858a25eef')
})
