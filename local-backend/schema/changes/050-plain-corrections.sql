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

-- Where money was given as another kind, one signature stood for both. Each keeps what was given under it.
update cash_collection_days set signed = amount, missing = 0
where collection_id in (select unnest(array[id, instead_of]) from cash_collections where instead_of is not null);
alter table cash_collections drop column instead_of;
alter table cash_collection_days drop column sale_told;
