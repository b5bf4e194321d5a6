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

-- What an employee has paid back and was entered anew for its day stands for the deleted mistake, whatever its sum.
update cash_ledger l set known_since = gone.known_since
from cash_ledger gone
where gone.reversal_of_id is not null and gone.category = 'employee_debt_payment'
  and (l.branch_id, l.category, l.sana) = (gone.branch_id, gone.category, gone.sana) and l.reversed_at is null and l.reversal_of_id is null
  and l.known_since > gone.known_since and l.known_since::date = gone.occurred_at::date
  and not exists (select from cash_ledger where ref_id = gone.ref_id and category = gone.category and reversed_at is null and reversal_of_id is null);
