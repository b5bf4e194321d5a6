import '../../setup.ts'
import { startBackend } from '../../../local-backend/server.ts'
import { addPharmacy } from '../../../local-backend/testPeople.ts'

// Prints how long the count of problems takes for ten branches with two years of days, in milliseconds. Every open menu asks for it once a
// minute. Figures of a busy machine say little.

const BRANCHES = 10
const DAYS = 730

const backend = await startBackend()
const { id, director } = await addPharmacy(backend)
const { owner } = backend.database
await owner.query(
  `insert into branches (pharmacy_id, nom, created_at) select $1, 'Filial ' || n, now() - interval '2 years' from generate_series(3, $2) n`,
  [id, BRANCHES],
)
await owner.exec(`
  set session_replication_role = replica; -- the ledgers are written below, as the triggers would
  create temporary table days as select b.id as branch_id, b.pharmacy_id, day::date as sana
    from branches b, generate_series(now() - interval '${DAYS} days', now() - interval '1 day', '1 day') day;
  insert into sales (pharmacy_id, user_id, branch_id, sana, naxt, click, uyga_pul)
    select pharmacy_id, '${director.id}', branch_id, sana, 5000000, 1000000, 300000 from days;
  insert into cash_ledger (pharmacy_id, branch_id, category, direction, amount, sana, balance_before, balance_after)
    select pharmacy_id, branch_id, category, direction, amount, sana, 0, 0
    from days, (values ('sale_second_cash', 'in', 300000), ('expense', 'out', 90000), ('expense', 'out', 120000), ('supplier_payment', 'out', 80000),
      ('client_debt_issued', 'out', 20000)) moved (category, direction, amount);
  insert into expenses (pharmacy_id, branch_id, miqdor, turi, sana) select pharmacy_id, branch_id, 90000, 'Transport', sana from days, generate_series(1, 2);
  insert into branch_asset_logs (pharmacy_id, branch_id, type, amount, sana) select pharmacy_id, branch_id, 'expense', 1, sana from days, generate_series(1, 4);
  insert into kamomad_actions (pharmacy_id, branch_id, sana, action, amount, status)
    select pharmacy_id, branch_id, sana, 'not_shortage', 10000, 'approved' from days where sana < now() - interval '30 days';
  update expenses set is_deleted = true where sana = date_trunc('week', sana);
  insert into audit_log (pharmacy_id, action, table_name, record_id, old_data, created_at)
    select pharmacy_id, 'SOFT_DELETE', 'expenses', id, '{}', sana from expenses where is_deleted;
  with handed as (
    insert into cash_collections (pharmacy_id, branch_id, payment_type, amount, period_start, period_end)
    select pharmacy_id, branch_id, type, 1, sana, sana from days, (values ('naxt'), ('click'), ('uyga_pul')) types (type) where sana < now() - interval '9 days'
    returning id, pharmacy_id, period_start, payment_type
  )
  insert into cash_collection_days (collection_id, pharmacy_id, sana, amount) select id, pharmacy_id, period_start, 5000000 from handed;
  set session_replication_role = default;
`)

const times: Record<string, number> = {}
for (const visit of ['first', 'second', 'third']) {
  const start = performance.now()
  await director.client.rpc('muammolar_summary').throwOnError()
  times[visit] = Math.round(performance.now() - start)
}
console.table(times)
await backend.close()
process.exit(0)
