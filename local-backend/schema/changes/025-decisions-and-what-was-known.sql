-- Each resolution keeps what was decided, and the last entry of the cash ledger that was known by then.
insert into app.decided_shortages select id, amount from kamomad_actions where status = 'approved' and action = 'fill' on conflict do nothing;
alter table app.decided_shortages add column known_until uuid not null default uuidv7();
update app.decided_shortages d set known_until = entry.id
from kamomad_actions a left join employee_loans debt using (id) cross join lateral (
  select id from cash_ledger l where l.branch_id = a.branch_id and occurred_at <= greatest(a.created_at, debt.created_at) order by occurred_at desc, id desc limit 1
) entry
where a.id = d.id;

-- The evenings on which money lay there that was handed over on a later day.
create index on cash_collections using gist (daterange(period_start, greatest(period_start, (created_at at time zone 'Asia/Tashkent')::date)))
where payment_type = 'uyga_pul' and not is_legacy_close and not is_deleted;
