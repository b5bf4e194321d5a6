/*
 * Compares the rights that the area files tell with those that the database really gives. The
 * setup fills every table, reads the grants from the catalog, and then lets each person try every
 * granted operation inside transactions that are rolled back. What worked is collected in `own`,
 * `colleagues` and `written`, which the tests only read. The order in `beforeAll` matters: filling
 * and trying run with triggers and foreign keys off, and the last test needs them on again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Database, Transaction } from '../database.ts'
import { openTestDatabase } from '../testDatabase.ts'
import type { Rights } from './rights.ts'

// Who may read and write what, tried on every table. The areas say it in `3-rules/<area>.rights.ts`.

const files = import.meta.glob<{ rights: Rights }>('./3-rules/*.rights.ts', { eager: true })
/**
 * A table told in two area files would keep only the entry merged last, since whole entries are
 * replaced and not combined.
 */
const rights: Rights = Object.assign({}, ...Object.values(files).map((file) => file.rights))

/**
 * As a record id `here` also names the director's account, so rows filled with it belong to him
 * until `giveEverythingTo` hands them on.
 */
const here = '00000000-0000-4000-8000-00000000000a'
/**
 * Serves twice: as the second pharmacy with its director, who is the stranger of the tests, and as
 * the second branch of the first pharmacy.
 */
const elsewhere = '00000000-0000-4000-8000-00000000000b'
const colleague = '00000000-0000-4000-8000-000000000009'
const frozen = '00000000-0000-4000-8000-000000000008'
const pending = '00000000-0000-4000-8000-000000000007'

/** "manager" and "employee" work in the branch of the records, the others in another one. */
const people = {
  director: here,
  manager: '00000000-0000-4000-8000-000000000001',
  employee: '00000000-0000-4000-8000-000000000002',
  otherManager: '00000000-0000-4000-8000-000000000003',
  otherEmployee: '00000000-0000-4000-8000-000000000004',
}

/**
 * The keys are names joined in the order of `people`. A combination that is not listed, such as
 * "director employee", has no word and shows up as the names themselves, so the comparison fails
 * with a readable list.
 */
const groups: Record<string, string> = {
  'director manager employee otherManager otherEmployee': 'everybody',
  'director manager employee': 'branch',
  'director manager otherManager': 'managers',
  'director manager': 'manager',
  director: 'director',
  '': 'nobody',
}

let db: Database
let tables: Table[]
let close: () => Promise<void>
/** What each may do to the records that are his own, to those of a colleague, and to those that he has written about a colleague. */
let own: Record<string, Allowed>
let colleagues: Record<string, Allowed>
/**
 * Holds only the tables with both an author column and another person column; for the rest
 * `foundRights` falls back on `own`.
 */
let written: Record<string, Allowed>

// `tables` has to be read before the first `tryAll`, which takes it as its default list and also
// walks through it in `giveEverythingTo`.
beforeAll(async () => {
  const opened = await openTestDatabase()
  db = opened.database
  close = opened.close
  await fillEveryTable()
  tables = (await db.owner.query<Table>(tablesSql)).rows
  own = await tryAll((person) => person)
  colleagues = await tryAll(() => colleague)
  // With `user_id` and `created_by` a row can be about one person and by another, so it needs a
  // third round. With `sender_id` alone, owner and author cannot differ, and the first two rounds
  // already say everything.
  const withAuthor = tables.filter(({ persons }) => persons.some(isAuthor) && !persons.every(isAuthor))
  written = await tryAll(
    () => colleague,
    (person) => person,
    withAuthor,
  )
  // Triggers and foreign keys come back only now, so the attempts above met grants, row rules and
  // constraints alone. The last test expects 23503, which cannot arise while foreign keys are off.
  await db.owner.exec('set session_replication_role = origin')
}, 60_000)
afterAll(() => close())

/** One row in every table, for which one id serves as pharmacy, branch, account and record, so that all rows belong together. */
async function fillEveryTable() {
  // Check and not-null constraints stay in force in this mode, which is why the values below must
  // still be chosen to fit. The setting lasts for the session, until `beforeAll` resets it.
  await db.owner.exec(`set session_replication_role = replica`) // no triggers, no foreign keys
  // The catalog writes the inserts, so a new table is filled without a change here. Only columns
  // that must be given, and the four id columns, get a value. A text column takes the first
  // literal of its own check: from `'open'::text, 'closed'::text` it takes 'open', and without
  // such a check 'x'. Both lists are aggregated over the same rows, which keeps columns and values
  // in step.
  const { rows } = await db.owner.query<{ insert: string }>(`
    select format('insert into %s (%s) values (%s)', c.oid::regclass, string_agg(quote_ident(attname), ', '), string_agg(
      case
        when atttypid = 'uuid'::regtype then quote_literal('${here}')
        when atttypid = 'text'::regtype then coalesce(listed.value, '''x''')
        when atttypid in ('date'::regtype, 'timestamptz'::regtype) then 'now()'
        when atttypid = 'jsonb'::regtype then '''{}'''
        else '1'
      end, ', ')) as insert
    from pg_class c
    join pg_attribute a on attrelid = c.oid and attnum > 0
      and (attnotnull and not atthasdef or attname in ('id', 'pharmacy_id', 'branch_id', 'user_id'))
    left join lateral (
      select substring(pg_get_constraintdef(oid) from $$('(?:[^']|'')+')::text$$) as value
      from pg_constraint where conrelid = c.oid and contype = 'c' and conkey = array[attnum] limit 1
    ) listed on true
    where relnamespace = 'public'::regnamespace and relkind = 'r' and relname not in ('pharmacies', 'profiles')
    group by c.oid`)
  for (const row of rows) await db.owner.exec(row.insert)
  // Pharmacies and profiles are left out above because they need several distinct rows. The
  // colleague is an archived employee of the records' branch; the frozen manager and the pending
  // employee sit in that branch too, so only their status can keep them from its records.
  await db.owner.exec(`
    insert into pharmacies (id, code, name, inn, director_name, phone) values
      ('${here}', '100001', 'Shifo', '100000001', 'Ali', ''), ('${elsewhere}', '100002', 'Darmon', '100000002', 'Vali', '');
    insert into branches (id, pharmacy_id, nom) values ('${elsewhere}', '${here}', 'Chilonzor');
    insert into profiles (pharmacy_id, branch_id, user_id, username, ism, role, status, employee_status, archived_at) values
      ('${here}', '${here}', '${people.director}', 'ali', 'Ali', 'direktor', 'approved', 'active', null),
      ('${elsewhere}', null, '${elsewhere}', 'vali', 'Vali', 'direktor', 'approved', 'active', null),
      ('${here}', '${here}', '${people.manager}', 'nodira', 'Nodira', 'menejer', 'approved', 'active', null),
      ('${here}', '${here}', '${people.employee}', 'aziz', 'Aziz', 'xodim', 'approved', 'active', null),
      ('${here}', '${elsewhere}', '${people.otherManager}', 'lola', 'Lola', 'menejer', 'approved', 'active', null),
      ('${here}', '${elsewhere}', '${people.otherEmployee}', 'bobur', 'Bobur', 'xodim', 'approved', 'active', null),
      ('${here}', '${here}', '${colleague}', 'karim', 'Karim', 'xodim', 'approved', 'active', now()),
      ('${here}', '${here}', '${frozen}', 'umid', 'Umid', 'menejer', 'approved', 'frozen', null),
      ('${here}', '${here}', '${pending}', 'lobar', 'Lobar', 'xodim', 'pending', 'active', null)`)
  // Some rights hold only for records in a certain state, which the area file gives as `record`.
  // The update has no condition and therefore sets every row of the table.
  for (const [table, { record = {} }] of Object.entries(rights)) {
    for (const [column, value] of Object.entries(record)) await db.owner.query(`update ${table} set ${column} = $1`, [value])
  }
}

type Operation = 'read' | 'insert' | 'update' | 'delete'
type Allowed = Record<Operation, string[]>
type Table = {
  name: string
  hidden: string[]
  insertable: string[]
  updatable: string[]
  deletable: boolean
  /**
   * The uuid columns that point to a person, judged by the end of their names. It is empty for
   * views, so `giveEverythingTo` never updates one.
   */
  persons: string[]
  keyed: boolean
  /**
   * True for a table with row security and for a view that runs with the rights of its caller, so
   * that the row rules of the tables beneath it apply.
   */
  fenced: boolean
}

/**
 * A grant on the whole table counts for each of its columns in `has_column_privilege`. The order
 * by name has to agree with the JavaScript sort in the first test, which compares the two lists as
 * they come.
 */
const tablesSql = `
  select c.relname as name, has_table_privilege('authenticated', c.oid, 'delete') as deletable,
    relrowsecurity or coalesce('security_invoker=true' = any (reloptions), false) as fenced, bool_or(attname = 'id') as keyed,
    coalesce(json_agg(attname) filter (where not has_column_privilege('authenticated', c.oid, attnum, 'select')), '[]') as hidden,
    coalesce(json_agg(attname) filter (where has_column_privilege('authenticated', c.oid, attnum, 'insert')), '[]') as insertable,
    coalesce(json_agg(attname) filter (where has_column_privilege('authenticated', c.oid, attnum, 'update')), '[]') as updatable,
    coalesce(json_agg(attname) filter (where relkind = 'r' and atttypid = 'uuid'::regtype
      and attname ~ '(user_id|employee_id|sender_id|actor_id|_by)$'), '[]') as persons
  from pg_class c join pg_attribute on attrelid = c.oid and attnum > 0 and not attisdropped
  where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
  group by c.oid order by c.relname`

/** A harmless statement for every operation that somebody may have the right to. */
function attempts({ name, insertable, updatable, deletable, keyed }: Table, owner: string): [Operation, string][] {
  // Profiles and user roles are found by their owner, for `id` does not tell whose they are.
  // Elsewhere the filled row has the id `here`, and a table without an id column is addressed as a
  // whole.
  const record = ['profiles', 'user_roles'].includes(name) ? `user_id = '${owner}'` : keyed ? `id = '${here}'` : 'true'
  const columns = insertable.join(', ')
  const statements: [Operation, string][] = [['read', `select from ${name} where ${record}`]]
  // Sends the saved record once more, but only the columns granted for insert; one column too many
  // would fail the statement for want of a privilege.
  if (columns)
    statements.push(['insert', `insert into ${name} (${columns}) select ${columns} from jsonb_populate_record(null::${name}, $1)`])
  // Setting a column to itself asks for the right without changing the value. One column is
  // enough, since the full list is compared separately as `updated`.
  if (updatable[0]) statements.push(['update', `update ${name} set ${updatable[0]} = ${updatable[0]} where ${record}`])
  if (deletable) statements.push(['delete', `delete from ${name} where ${record}`])
  return statements
}

/** Whether a statement does anything; whatever it does is taken back. */
async function works(tx: Transaction, sql: string, params: unknown[]): Promise<boolean> {
  // After an error Postgres refuses every further statement of a transaction until it returns to a
  // savepoint. Going back in `finally` also restores a deleted row for the attempts that follow.
  await tx.exec('savepoint attempt')
  try {
    const { affectedRows, rows } = await tx.query(sql, params)
    // Row rules hide rows from an update or delete without an error, so zero rows counts as not
    // allowed. A `select from` without columns still returns one empty row per match, which
    // `rows.length` counts.
    return (affectedRows || rows.length) > 0
  } catch (error) {
    const { code } = error as { code: string }
    // 42501 stands for a missing privilege and also for a new row that a row rule refuses.
    if (code === '42501') return false
    // The insert repeats an existing row, so a duplicate key is an expected outcome and proves
    // that the row rules let it through.
    if (code.startsWith('23')) return true // the row rules have their say before keys and checks
    throw error
  } finally {
    await tx.exec('rollback to attempt')
  }
}

/**
 * `created_by`, `created_by_employee_id` and `sender_id` name an author; `user_id` and a plain
 * `employee_id` name the person whom the record is about.
 */
const isAuthor = (column: string) => /(_by(_employee_id)?|sender_id|actor_id)$/.test(column)

/** Makes all records those about one account, written by the other, and answers them for a second insert. */
async function giveEverythingTo(tx: Transaction, owner: string, author: string): Promise<Map<string, unknown>> {
  const records = new Map<string, unknown>()
  // Goes through all tables, not just those being tried, because a row rule may look into another
  // table.
  for (const { name, persons } of tables) {
    const values = persons.map((column) => `${column} = '${isAuthor(column) ? author : owner}'`)
    // Profiles keep their accounts, as each person needs his own. The array turns into a
    // comma-separated list inside the template, which is just what `set` takes.
    if (persons.length > 0 && name !== 'profiles') await tx.query(`update ${name} set ${values}`)
    const { rows } = await tx.query<{ record: unknown }>(`select to_jsonb(t) as record from ${name} t limit 1`)
    records.set(name, JSON.stringify(rows[0]?.record))
  }
  return records
}

/** Who may do what when the records belong to `ownerFor(person)`, who has also written them unless said otherwise. */
async function tryAll(ownerFor: (person: string) => string, authorFor = ownerFor, among = tables): Promise<Record<string, Allowed>> {
  // Every table starts with four empty lists, so an operation without a grant, for which
  // `attempts` makes no statement, ends up as "nobody".
  const found = Object.fromEntries(among.map(({ name }): [string, Allowed] => [name, { read: [], insert: [], update: [], delete: [] }]))
  // The five people come first and in their own order, on which the keys of `groups` depend. The
  // other three are left out of the groups and looked at in a test of their own.
  for (const [person, id] of Object.entries({ ...people, frozen, pending, stranger: elsewhere })) {
    await db.owner.transaction(async (tx) => {
      const owner = ownerFor(id)
      const records = await giveEverythingTo(tx, owner, authorFor(id))
      const claims = JSON.stringify({ role: 'authenticated', sub: id })
      // Must follow `giveEverythingTo`, which needs the owner's access. The `true` limits role and
      // claims to this transaction, so the next person starts as the owner again.
      await tx.query(`select set_config('role', 'authenticated', true), set_config('request.jwt.claims', $1, true)`, [claims])
      for (const table of among) {
        for (const [operation, sql] of attempts(table, owner)) {
          const isAllowed = await works(tx, sql, operation === 'insert' ? [records.get(table.name)] : [])
          if (isAllowed) found[table.name]?.[operation].push(person)
        }
      }
      // Takes back the change of owners, so each person starts from the same filled tables.
      await tx.rollback()
    })
  }
  return found
}

const sorted = (columns: string[]) => [...columns].sort()
const operations = ['read', 'insert', 'update', 'delete'] as const

/** What was found, in the words of the areas' files. */
function foundRights({ name, hidden, insertable, updatable }: Table) {
  // For example, director and manager give "director manager" and so "manager"; an empty list
  // gives the empty key and so "nobody".
  const groupOf = (found: Record<string, Allowed>, operation: Operation) => {
    const names = (found[name]?.[operation] ?? []).filter((person) => person in people).join(' ')
    return groups[names] ?? names
  }
  const pairs = operations.map((operation) => {
    const [mine, others] = [groupOf(own, operation), groupOf(colleagues, operation)]
    // The third word appears only where it says something new. With "nobody" for his own and
    // "manager" for a colleague's, a written "manager" adds nothing and two words remain, while
    // "branch" would be added as the third.
    const byMe = written[name] ? groupOf(written, operation) : mine
    return [operation, byMe === mine || byMe === others ? [mine, others] : [mine, others, byMe]]
  })
  return { ...Object.fromEntries(pairs), hidden: sorted(hidden), inserted: sorted(insertable), updated: sorted(updatable) }
}

/**
 * Brings the short notation into the shape of `foundRights`: "branch" becomes branch twice, an
 * operation left out becomes nobody twice, and a third word is kept. Column lists are split into
 * words and sorted, so their order and separators do not matter.
 */
function toldRights(name: string) {
  const { hidden = '', inserted = '', updated = '', ...told } = rights[name] ?? { read: 'nobody' }
  const columns = (list: string) => sorted(list.match(/\w+/g) ?? [])
  const pairs = operations.map((operation) => {
    const [mine, others = mine, ...byMe] = [told[operation] ?? 'nobody'].flat()
    return [operation, [mine, others, ...byMe]]
  })
  return { ...Object.fromEntries(pairs), hidden: columns(hidden), inserted: columns(inserted), updated: columns(updated) }
}

// Comparing names both ways catches a table without told rights as well as rights told for a table
// that does not exist.
test('every table has its rights told, and row security on', async () => {
  expect(tables.map(({ name }) => name)).toEqual(sorted(Object.keys(rights)))
  expect(tables.filter(({ fenced }) => !fenced)).toEqual([])
})

test.each(Object.keys(rights))('%s: each role reads and writes what its area tells', (name) => {
  const table = tables.find((found) => found.name === name)
  expect(table && foundRights(table)).toEqual(toldRights(name))
})

test('a person without access finds himself and his pharmacy, a stranger nothing, and none of them changes anything', () => {
  const allowed = (found: Record<string, Allowed>, person: string, operation: Operation) =>
    Object.keys(found).filter((name) => found[name]?.[operation].includes(person))
  // Taken from `own`, the most favourable round: even records that belong to them stay closed
  // apart from these four tables.
  for (const person of ['frozen', 'pending']) {
    expect(allowed(own, person, 'read')).toEqual(['module_guides', 'pharmacies', 'profiles', 'user_roles'])
    expect(operations.slice(1).flatMap((operation) => allowed(own, person, operation))).toEqual([])
  }
  // Here the records must be a colleague's, because in `own` they would have been made over to the
  // stranger himself.
  expect(allowed(colleagues, 'stranger', 'read')).toEqual(['module_guides'])
  expect([...allowed(colleagues, 'stranger', 'update'), ...allowed(colleagues, 'stranger', 'delete')]).toEqual([])
})

test('an anonymous caller runs the seven public procedures and nothing else', async () => {
  const callable = await db.owner.query<{ proname: string }>(
    `select proname from pg_proc where pronamespace = 'public'::regnamespace and has_function_privilege('anon', oid, 'execute') order by 1`,
  )
  expect(callable.rows.map((row) => row.proname)).toEqual([
    'get_branch_public_info',
    'get_public_pharmacy_name',
    'get_receipt_pharmacy_name',
    'list_branch_public_employees',
    'release_device_token',
    'submit_customer_feedback',
    'verify_receipt',
  ])
  // Delete cannot be granted per column, so it is asked for the whole table, while the other three
  // count as soon as a single column is open.
  const readable = await db.owner.query(
    `select relname from pg_class where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
     and (has_any_column_privilege('anon', oid, 'select, insert, update') or has_table_privilege('anon', oid, 'delete'))`,
  )
  expect(readable.rows).toEqual([])
})

test('what a record holds is sound, and it keeps its id and its pharmacy', async () => {
  // Gives the error code instead of throwing, so each case is one comparison. The values are
  // branch, date and amount, in that order.
  const expense = (values: string) =>
    db.owner.query(`insert into expenses (pharmacy_id, branch_id, sana, miqdor) values ('${here}', ${values})`).then(
      () => 'ok',
      (error: { code: string }) => error.code,
    )
  // Postgres takes 'infinity' as a valid date, so it is a check (23514) that refuses it. The date
  // before Christ is refused by a raised exception (P0001) instead.
  expect(await expense(`'${here}', 'infinity', 1`)).toBe('23514')
  expect(await expense(`'${here}', '0044-03-15 BC', 1`)).toBe('P0001')
  // All four are valid numerics when quoted, and so reach the check. The next line shows that
  // forty decimals are refused and not rounded.
  for (const amount of ['NaN', 'Infinity', '1e15', '-1e400']) expect(await expense(`'${here}', '2026-05-01', '${amount}'`)).toBe('23514')
  expect(await expense(`'${here}', '2026-05-01', 0.${'3'.repeat(40)}`)).toBe('23514')
  const message = (length: number) =>
    db.owner.query(`insert into messages (pharmacy_id, chat_id, sender_id, text) values ($1, $1, $1, repeat('a', $2))`, [here, length])
  // Tries both sides of the limit: 10,001 characters fail and 10,000 pass.
  await expect(message(10_001)).rejects.toMatchObject({ code: '23514' })
  await message(10_000)
  const foreign = await db.owner.query<{ id: string }>(
    `insert into branches (pharmacy_id, nom) values ('${elsewhere}', 'Begona') returning id`,
  )
  // The first branch exists but belongs to the other pharmacy; the second id is an account's and
  // no branch has it. Both end as a foreign key error.
  for (const branch of [foreign.rows[0]?.id, frozen]) expect(await expense(`'${branch}', '2026-05-01', 1`)).toBe('23503')

  // The new id is dropped without an error while the name in the same statement is saved.
  const { rows } = await db.owner.query(`update branches set id = '${frozen}', nom = 'Yangi' where id = '${here}' returning id, nom`)
  expect(rows).toEqual([{ id: here, nom: 'Yangi' }])
})
