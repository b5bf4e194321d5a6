-- Since when money is known, and what was known to those who signed a hand-over or decided about a shortage. The day for which a record was sent
-- tells what was entered anew.
alter table cash_ledger add column known_since timestamptz not null default clock_timestamp(), add column sent_day date;
alter table sales add column known_since timestamptz not null default clock_timestamp();
alter table supplier_transactions add column known_since timestamptz not null default clock_timestamp();
alter table cash_collections add column known_until timestamptz not null default clock_timestamp();
-- What the day's sale told by then, and the hand-over whose money was of another kind.
alter table cash_collection_days add column sale_told jsonb;
alter table cash_collections add column instead_of uuid references cash_collections;
alter table app.decided_shortages add column known_until timestamptz not null default clock_timestamp();

-- So far the ledger's first entry of a record told of it.
update cash_ledger l set known_since = first.occurred_at
from (select distinct on (category, ref_id) * from cash_ledger order by category, ref_id, id) first
where (l.category, l.ref_id) = (first.category, first.ref_id);
update cash_ledger l set sent_day = sent.day
from (
  select id, sent_day from expenses union all select id, sent_day from customer_returns union all select id, sent_day from supplier_transactions
  union all select id, sana from motivation_payouts union all select id, debt_date from client_debts
  union all select id, (created_at at time zone 'Asia/Tashkent')::date from employee_loans
) sent (id, day)
where l.ref_id = sent.id;
update cash_ledger set sent_day = sana where category = 'client_debt_issued' and sent_day is null; -- deleted
update sales set known_since = created_at;
update supplier_transactions set known_since = created_at;
update cash_collections c set known_until = coalesce((select known_since from cash_ledger where ref_id = c.id order by id limit 1), created_at);

-- What was entered anew stands for what had been deleted.
update sales s set known_since = first.known_since
from (select distinct on (branch_id, sana) * from sales order by branch_id, sana, known_since) first
where (s.branch_id, s.sana) = (first.branch_id, first.sana) and first.is_deleted;
update cash_ledger l set known_since = s.known_since from sales s where s.id = l.ref_id;

update cash_collection_days d
set sale_told = jsonb_build_object('naxt', naxt, 'click', click, 'qora_kassa', qora_kassa, 'uyga_pul', uyga_pul)
from cash_collections c, sales s
where c.id = d.collection_id and not is_legacy_close and (s.branch_id, s.sana) = (c.branch_id, d.sana) and not s.is_deleted;

-- Each resolution keeps what was decided.
insert into app.decided_shortages select id, amount from kamomad_actions where status = 'approved' and action = 'fill' on conflict do nothing;
update app.decided_shortages d set known_until = greatest(a.created_at, debt.created_at)
from kamomad_actions a left join employee_loans debt using (id) where a.id = d.id;

create index on cash_ledger (branch_id, known_since);
create index on cash_collections (instead_of) where instead_of is not null;
create index on sales (branch_id, known_since);
create index on cash_ledger (branch_id, category) where reversal_of_id is not null;
create index on cash_collections (branch_id, payment_type, known_until);
drop index cash_collections_branch_id_payment_type_idx;
-- The evenings on which money lay there that was handed over on a later day.
create index on cash_collections using gist (daterange(period_start, greatest(period_start, (created_at at time zone 'Asia/Tashkent')::date)))
where payment_type = 'uyga_pul' and not is_legacy_close and not is_deleted;
