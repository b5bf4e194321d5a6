-- A decision about a shortage keeps what was decided, and tells for what it stands by the records as they are now.
alter table kamomad_actions add column stands_for numeric, add column known_until timestamptz;
update kamomad_actions a set stands_for = case status when 'approved' then a.amount else 0 end where status = 'approved' or id in (select id from app.decided_shortages);
update kamomad_actions a set amount = d.amount, known_until = d.known_until, status = 'approved', reject_reason = null
from app.decided_shortages d where d.id = a.id;
update employee_loans l set deleted_by = null
from kamomad_actions a where a.id = l.id and l.is_deleted and stands_for = 0 and qoldiq = miqdor;
drop table app.decided_shortages;

-- What was told since a decision; a corrected payment is as old as the mistake, but its author has told it later.
create index on cash_ledger (branch_id, greatest(known_since, occurred_at));
drop index cash_ledger_branch_id_category_idx;

-- What was put back for a shortage is part of what a day brought, and told apart.
truncate app.money_days;
alter table app.money_days add column put_back numeric not null;
drop index app.money_days_open;
create index money_days_open on app.money_days (branch_id) where brought <> handed or paid <> 0 or put_back <> 0;

-- The signature under which money was given as another kind went over to that one, as far as the first one lacks it.
update cash_collection_days d set signed = d.signed - least(missing, moved.signed), missing = missing - least(missing, moved.signed)
from (
  select instead_of, o.sana, sum(o.signed) as signed from cash_collections c join cash_collection_days o on o.collection_id = c.id
  where instead_of is not null group by instead_of, o.sana
) moved
where d.collection_id = moved.instead_of and d.sana = moved.sana;
alter table cash_collections drop column instead_of;
alter table cash_collection_days drop column sale_told;
