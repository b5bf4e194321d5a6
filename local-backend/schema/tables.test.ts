/*
 * Checks which tables each role can read, against the lists in `readers`. The setup fills every
 * table once with rows of the first pharmacy, and `visibleTo` then looks for those rows as one
 * account after another. The lists also serve as the inventory that the catalog is compared with.
 * Foreign keys are off only while the tables are filled, and the last test relies on their being
 * back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Database } from '../database.ts'
import { openTestDatabase } from '../testDatabase.ts'

/**
 * Without the trim, the line break that opens each list would give an empty first word.
 */
const words = (text: string) => text.trim().split(/\s+/)

/** Who reads the records of a colleague in one branch, table by table. The director reads them all. */
const readers = {
  everybody: words(`
    app_settings branches module_guides motivation_campaigns motivation_returns motivation_sales motivation_serial_events
    motivation_serials pharmacies profiles receipts srog_campaigns srog_sales user_roles`),
  staffOfTheBranch: words(`
    cash_collection_days cash_collections cash_ledger cash_ledger_balances client_credit_limits client_debt_events
    client_debt_payments client_debts customer_returns expenses sales supplier_transactions suppliers`),
  managers: words(`campaign_transfers doctor_products motivation_fraud_attempts motivation_payouts`),
  managerOfTheBranch: words(`
    attendance attendance_location_logs attendance_signal_gaps branch_asset_logs branch_assets branch_public_info
    customer_submissions doctor_bonus_commitments doctor_bonus_payments doctor_sales doctors employee_bonuses
    employee_debt_payments employee_loans expired_products inventory kamomad_actions leave_requests printer_devices requests
    salary_cycles salary_payments salary_records`),
  nobodyElse: words(`
    ai_feedback ai_glossary ai_logs ai_signals ai_unrecognized app_clients attendance_gps_consents audit_log branch_events
    chat_members chats device_tokens employment_contracts login_attempts messages notification_broadcasts notification_outbox
    notification_preferences notification_templates notifications permission_audit_log security_audit_log sorovlar
    telegram_backups user_permissions v_archive_items`),
}
/**
 * Each table belongs in exactly one list: a name in two of them would appear twice here and no
 * longer match the catalog. `visibleTo` keeps this order, so its result can be compared without
 * sorting.
 */
const tables = Object.values(readers).flat().sort()

/**
 * The filled rows carry this id in their person columns as well, so they are the director's own,
 * and for the four accounts below they are a colleague's.
 */
const here = '00000000-0000-4000-8000-00000000000a'
const elsewhere = '00000000-0000-4000-8000-00000000000b'
const manager = '00000000-0000-4000-8000-000000000001'
const employee = '00000000-0000-4000-8000-000000000002'
const otherManager = '00000000-0000-4000-8000-000000000003'
const otherEmployee = '00000000-0000-4000-8000-000000000004'

let db: Database
let close: () => Promise<void>

beforeAll(async () => {
  const opened = await openTestDatabase()
  db = opened.database
  close = opened.close
  await fillEveryTable()
})
afterAll(() => close())

/** One row in every table, for which one id serves as pharmacy, branch, account and record, so that all rows belong together. */
async function fillEveryTable() {
  // Rows can go in in any order this way, even before the pharmacy they refer to. The last
  // statement of this function switches triggers and foreign keys on again.
  await db.owner.exec(`set session_replication_role = replica`) // no triggers, no foreign keys
  // For a table with a required uuid `id`, a required date and a required amount this yields the
  // id `here`, `now()` and 1. Columns that may be null or have a default are left out, except the
  // four ids, without which the rows would not belong to the pharmacy or be found by `visibleTo`.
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
  // The two directors are archived by themselves because `visibleTo` searches `v_archive_items` by
  // `archived_by`. The second branch belongs to the first pharmacy, so its staff differ from the
  // others by branch alone.
  await db.owner.exec(`
    insert into pharmacies (id, code, name, inn, director_name, phone) values
      ('${here}', '100001', 'Shifo', '100000001', 'Ali', ''), ('${elsewhere}', '100002', 'Darmon', '100000002', 'Vali', '');
    insert into branches (id, pharmacy_id, nom) values ('${elsewhere}', '${here}', 'Chilonzor');
    insert into profiles (pharmacy_id, branch_id, user_id, ism, role, archived_at, archived_by) values
      ('${here}', '${here}', '${here}', 'Ali', 'direktor', now(), '${here}'),
      ('${elsewhere}', null, '${elsewhere}', 'Vali', 'direktor', now(), '${elsewhere}'),
      ('${here}', '${here}', '${manager}', 'Nodira', 'menejer', null, null),
      ('${here}', '${here}', '${employee}', 'Aziz', 'xodim', null, null),
      ('${here}', '${elsewhere}', '${otherManager}', 'Lola', 'menejer', null, null),
      ('${here}', '${elsewhere}', '${otherEmployee}', 'Bobur', 'xodim', null, null);
    set session_replication_role = origin`)
}

/** The tables in which an account finds rows of the first pharmacy. */
async function visibleTo(account: string): Promise<string[]> {
  const visible: string[] = []
  // An error in here is not caught, so a table without any grant fails the test instead of
  // counting as unseen. Tables closed to a role must answer with no rows.
  await db.as({ role: 'authenticated', sub: account }, async (tx) => {
    for (const name of tables) {
      // The tables that are searched by another column than `pharmacy_id`; a name not listed gives
      // undefined and takes the default below. The same value fits all of them, because one id was
      // used for every purpose.
      const column = {
        pharmacies: 'id',
        module_guides: 'id',
        salary_records: 'user_id',
        user_roles: 'user_id',
        v_archive_items: 'archived_by',
      }[name]
      // Selects no columns, so hidden ones do not get in the way; only the column in the condition
      // has to be readable.
      const { rows } = await tx.query(`select from ${name} where ${column ?? 'pharmacy_id'} = $1`, [here])
      if (rows.length > 0) visible.push(name)
    }
  })
  return visible
}

test('every table is there, with row security on', async () => {
  // For a view without options the comparison gives null, and so does `fenced`. The filter below
  // treats null like false and still reports the view.
  const { rows } = await db.owner.query<{ relname: string; fenced: boolean }>(`
    select relname, relrowsecurity or 'security_invoker=true' = any (reloptions) as fenced
    from pg_class where relnamespace = 'public'::regnamespace and relkind in ('r', 'v') order by relname`)
  expect(rows.map((row) => row.relname).sort()).toEqual(tables)
  expect(rows.filter((row) => !row.fenced)).toEqual([])
})

test('a director reads every table of his pharmacy, and nothing of another', async () => {
  expect(await visibleTo(here)).toEqual(tables)
  // The second director is asked for rows of the first pharmacy, not for his own, so anything
  // beyond the guides would be a leak between pharmacies.
  expect(await visibleTo(elsewhere)).toEqual(['module_guides'])
})

// The lists add up by role and branch. An employee gets 14 tables for everybody and 13 of his
// branch, 27 in all; a manager of another branch gets the same 14 and the 4 for managers, 18 in
// all. No account here may see a table from `nobodyElse`.
test.each([
  ['an employee', employee, [readers.everybody, readers.staffOfTheBranch]],
  ['an employee of another branch', otherEmployee, [readers.everybody]],
  ['the manager', manager, [readers.everybody, readers.staffOfTheBranch, readers.managers, readers.managerOfTheBranch]],
  ['a manager of another branch', otherManager, [readers.everybody, readers.managers]],
])("%s reads of a colleague's records what his role allows", async (_, account, allowed) => {
  expect(await visibleTo(account)).toEqual(allowed.flat().sort())
})

test('a row cannot refer to a record of another pharmacy', async () => {
  // Pharmacy and branch both exist, but the branch belongs to the first pharmacy, so only their
  // combination can be what the foreign key error is about.
  const insert = `insert into expenses (pharmacy_id, branch_id, miqdor, sana) values ('${elsewhere}', '${here}', 1, '2026-05-01')`
  await expect(db.owner.query(insert)).rejects.toMatchObject({ code: '23503' })
})
