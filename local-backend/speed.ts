import '../tests/setup.ts'
import { startBackend } from './server.ts'
import { addPharmacy } from './testPeople.ts'

// Prints how long the backend takes with five years of twenty branches and 200 people, and how much it sends. With TEST_DATABASE_URL on a
// server. Figures of a busy machine say little.

const backend = await startBackend()
const { id, director } = await addPharmacy(backend)
const { owner } = backend.database
await owner.query(
  `insert into branches (pharmacy_id, nom, created_at) select $1, 'Filial ' || n, now() - interval '5 years' from generate_series(3, 20) n`,
  [id],
)
await owner.exec(`
  begin;
  set local session_replication_role = replica; -- the ledgers are written below, as the triggers would
  create temporary table days on commit drop as
    select b.id as branch_id, b.pharmacy_id, day::date as sana, random() as chance
    from branches b, generate_series(now() - interval '5 years', now() - interval '1 day', '1 day') day;
  insert into sales (pharmacy_id, user_id, branch_id, sana, naxt, click, uyga_pul, created_at)
    select pharmacy_id, '${director.id}', branch_id, sana, 5000000, 1000000, 300000, sana + interval '22 hours' from days;
  insert into cash_ledger (pharmacy_id, branch_id, category, direction, amount, sana, balance_before, balance_after)
    select pharmacy_id, branch_id, category, direction, amount, sana, 0, 0
    from days, (values ('sale_second_cash', 'in', 300000), ('expense', 'out', 90000), ('supplier_payment', 'out', 80000)) moved (category, direction, amount)
    where direction = 'in' or chance < 0.9;
  insert into cash_ledger (pharmacy_id, branch_id, category, direction, amount, sana, balance_before, balance_after)
    select pharmacy_id, branch_id, 'expense', 'out', 390000, sana, 0, 0 from days where extract(day from sana) = 7;
  with handed as (
    insert into cash_collections (pharmacy_id, branch_id, payment_type, amount, period_start, period_end, created_at)
    select pharmacy_id, branch_id, type, amount, sana, sana, sana + interval '1 day'
    from days, lateral (values ('naxt', 5000000), ('click', 1000000), ('uyga_pul', case when chance < 0.9 then 130000 else 300000 end)) types (type, amount)
    where sana < now() - interval '9 days' and (type <> 'uyga_pul' or extract(day from sana) not between 7 and 9) -- the next days fill that hole
    returning id, pharmacy_id, period_start, amount
  )
  insert into cash_collection_days (collection_id, pharmacy_id, sana, signed) select id, pharmacy_id, period_start, amount from handed;

  insert into branch_assets (pharmacy_id, branch_id, initial_amount, current_balance) select pharmacy_id, id, 9e12, 0 from branches;
  insert into branch_asset_logs (pharmacy_id, branch_id, type, amount, delta, sana, sale_id, balance_after, created_at)
    select pharmacy_id, branch_id, 'sale_expense', 6300000, -6300000, sana, id, 0, created_at - part * interval '1 minute'
    from sales, generate_series(0, 2) part;
  update branch_asset_logs l set balance_after = sum
  from (select id, 9e12 + sum(delta) over (partition by branch_id order by sana, created_at, id) as sum from branch_asset_logs) s where s.id = l.id;

  create temporary table people on commit drop as
    select gen_random_uuid() as user_id, b.id as branch_id, b.pharmacy_id, n from branches b, generate_series(1, 10) n;
  insert into profiles (pharmacy_id, user_id, username, ism, role, branch_id, status, baza_maosh, hired_at, created_at)
    select pharmacy_id, user_id, 'u' || left(md5(user_id::text), 12), 'Xodim ' || n, 'xodim', branch_id, 'approved', 4000000, since, since
    from people, (select now() - interval '5 years' as since) start;
  insert into attendance (pharmacy_id, user_id, branch_id, keldim_vaqt, ketdim_vaqt)
    select p.pharmacy_id, user_id, p.branch_id, sana + interval '9 hours', sana + interval '18 hours' from people p join days using (branch_id)
    where extract(isodow from sana) < 7;
  insert into app.money_days select * from app.money_of(array(select id from branches), '-infinity', 'infinity');
  -- Each evening its records became known, and on the next day the money was handed over.
  update sales set known_since = created_at;
  update cash_ledger set known_since = sana + interval '22 hours', occurred_at = sana + interval '22 hours';
  update cash_collections set known_until = created_at;
  commit;
  select app.add_missing_cycles(id) from pharmacies;
  begin;
  set local session_replication_role = replica;
  insert into salary_payments (pharmacy_id, user_id, cycle_id, oy, yil, jami_maosh, paid_amount, payment_date)
    select pharmacy_id, user_id, id, extract(month from cycle_start), extract(year from cycle_start), 4000000, 4000000, cycle_end
    from salary_cycles where cycle_end < now() - interval '20 days';
  -- Each branch was short once a month, and somebody owes it.
  insert into kamomad_actions (pharmacy_id, branch_id, sana, action, amount, source, status, stands_for, known_until)
    select pharmacy_id, branch_id, sana, 'fill', 100000, 'xodim_qarzi', 'approved', 100000, sana + interval '1 day' from sales where extract(day from sana) = 7;
  insert into employee_loans (id, pharmacy_id, user_id, branch_id, miqdor, qoldiq, debt_source)
    select a.id, a.pharmacy_id, p.user_id, a.branch_id, amount, amount, 'kamomad'
    from kamomad_actions a join profiles p on p.branch_id = a.branch_id and p.ism = 'Xodim 1';
  commit;
`)
await owner.exec('vacuum analyze')

const { access_token } = director.session
const branch = (await director.client.from('branches').select('id').eq('nom', 'Filial 7').single().throwOnError()).data.id
const daysAgo = (days: number) => new Date(Date.now() - days * 86_400_000).toISOString().slice(0, 10)
const lastYear = daysAgo(300)

function call(path: string, body: object, method = 'POST') {
  const headers = { authorization: `Bearer ${access_token}`, 'content-type': 'application/json' }
  return fetch(`${backend.url}/rest/v1/${path}`, { method, headers, body: JSON.stringify(body) })
}
const calls: Record<string, (round: number) => Promise<Response>> = {
  muammolar_summary: () => call('rpc/muammolar_summary', {}),
  kamomad_kunlar: () => call('rpc/kamomad_kunlar', {}),
  inkassatsiya_qolgan: () => call('rpc/inkassatsiya_qolgan', {}),
  salary_board: () => call('rpc/salary_board', { _branch: null, _brief: true }),
  "a month's work_terms": () => call('rpc/work_terms', { _from: daysAgo(30), _to: daysAgo(0) }),
  "a year's attendance_totals": () => call('rpc/attendance_totals', { _from: daysAgo(365), _to: daysAgo(0) }),
  'salary_board of older applications': () => call('rpc/salary_board', { _branch: null }),
  'a new expense': () =>
    call('expenses', { branch_id: branch, sana: daysAgo(0), miqdor: 1000, turi: 'Transport', created_by: director.id }),
  "correcting last year's sale": (round) =>
    call(`sales?branch_id=eq.${branch}&sana=eq.${lastYear}`, { uyga_pul: 300_001 + round }, 'PATCH'),
}

const figures: Record<string, object> = {}
for (const [name, send] of Object.entries(calls)) {
  const times: number[] = []
  let size = 0
  for (let round = 0; round < 7; round++) {
    const start = performance.now()
    const answer = await send(round)
    const text = await answer.text()
    times.push(performance.now() - start)
    if (!answer.ok) throw new Error(`${name}: ${text}`)
    size = Number(answer.headers.get('content-length') ?? 0)
  }
  times.sort((a, b) => a - b)
  figures[name] = { median: Math.round(times[3] ?? 0), fastest: Math.round(times[0] ?? 0), 'kB sent': Math.round(size / 1000) }
}
console.table(figures)
await backend.close()
process.exit(0)
