-- Not only its day tells what a movement was sent for, but of a payment who pays.
alter table cash_ledger rename sent_day to sent_for;
alter table cash_ledger alter sent_for type text;

-- On the evening of a day there lay what was handed over after its sale, too.
drop index cash_collections_daterange_idx;
create index on cash_collections using gist (daterange(period_start, greatest(period_start, (created_at at time zone 'Asia/Tashkent')::date), '[]'))
where payment_type = 'uyga_pul' and not is_legacy_close and not is_deleted;

-- What was typed as the director's money stands in no ledger.
alter table expenses add column known_since timestamptz not null default clock_timestamp();
alter table employee_loans add column known_since timestamptz not null default clock_timestamp();
update expenses set known_since = created_at;
update employee_loans set known_since = created_at;
